#pragma once
#include <functional>
#include <span>

#include "engine/Image.h"
#include "engine/Json.h"
#include "engine/Pictures.h"

// Content by its name. All of it lies in the game's pack, which stays open: callbacks run within the call, and nothing
// has to be given back. What is missing is told in the log.
class ResourceManager {
 public:
  // A folder of pictures: "icon" holds icon/coin. Without such a folder the callback hears of none.
  using Atlas = std::span<const PictureInfo>;
  static void LoadAtlas(std::string_view atlas, const std::function<void(Atlas)>& callback = {});
  static void LoadSprite(Image* img, std::string_view atlasName, std::string_view iconName, bool native = false);
  static void LoadSprite(Sprite* spr, std::string_view atlasName, std::string_view iconName);

  // These call back only with what is there.
  static void LoadTexture(PictureRenderer* sr, std::string_view name);
  static void LoadTexture(std::string_view name, const std::function<void(const PictureInfo&)>& callback);
  static void LoadAudio(std::string_view name, const std::function<void(std::string_view)>& callback);
  template <class T>
  static void LoadScriptableObject(std::string_view name, const std::function<void(const T&)>& callback) {
    if (const auto asset = FromJson<T>(Data(name))) callback(*asset);
  }

  // Empty if there is none.
  static void LoadConfig(std::string_view name, const std::function<void(std::span<const std::byte>)>& callback);
  static void LoadMapData(std::string_view name, const std::function<void(std::string_view)>& callback);

  // A copy of a template, where its parent is; scale 0 keeps the template's.
  static void CreateGameObject(std::string_view name, Object* parent, const std::function<void(Object*)>& callback = {},
                               float scale = 0, bool startActive = true);
  static void Destroy(Object* object);

 private:
  static std::string_view Data(std::string_view name);
};
