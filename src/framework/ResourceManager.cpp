#include "framework/ResourceManager.h"

#include "engine/Log.h"
#include "engine/Pack.h"
#include "engine/Sound.h"
#include "engine/Template.h"

namespace {
std::string FolderOf(std::string_view atlas) {
  std::string folder(atlas);
  std::transform(folder.begin(), folder.end(), folder.begin(), [](unsigned char c) { return std::tolower(c); });
  return folder + "/";
}

template <class T, class... How>
void Show(T* target, std::string_view atlas, std::string_view icon, How... how) {
  ResourceManager::LoadAtlas(atlas, [&](ResourceManager::Atlas pictures) {
    if (target && !pictures.empty()) target->SetSprite(std::string_view(FolderOf(atlas).append(icon)), how...);
  });
}
}  // namespace

void ResourceManager::LoadAtlas(std::string_view atlas, const std::function<void(Atlas)>& callback) {
  const std::string folder = FolderOf(atlas);
  const Atlas all = AllPictures();
  const auto first =
      std::lower_bound(all.begin(), all.end(), std::string_view(folder),
                       [](const PictureInfo& picture, std::string_view name) { return picture.name < name; });
  const auto last =
      std::find_if(first, all.end(), [&](const PictureInfo& picture) { return !picture.name.starts_with(folder); });
  if (first == last) Log::Warn("load atlas failed: {0}", folder.substr(0, folder.size() - 1));
  if (callback) callback({first, last});
}
void ResourceManager::LoadSprite(Image* img, std::string_view atlasName, std::string_view iconName, bool native) {
  Show(img, atlasName, iconName, native);
}
void ResourceManager::LoadSprite(Sprite* spr, std::string_view atlasName, std::string_view iconName) {
  Show(spr, atlasName, iconName);
}

void ResourceManager::LoadTexture(PictureRenderer* sr, std::string_view name) {
  LoadTexture(name, [&](const PictureInfo&) {
    if (sr) sr->SetSprite(name);
  });
}
void ResourceManager::LoadTexture(std::string_view name, const std::function<void(const PictureInfo&)>& callback) {
  if (const PictureInfo* picture = FindPicture(name))
    callback(*picture);
  else
    Log::Warn("load Sprite failed: {0}", name);
}
void ResourceManager::LoadAudio(std::string_view name, const std::function<void(std::string_view)>& callback) {
  if (Sound::Has(name))
    callback(name);
  else
    Log::Warn("load audio failed: {0}", name);
}
std::string_view ResourceManager::Data(std::string_view name) {
  const std::string_view text = GamePack().FindText("data/" + std::string(name));
  if (text.empty()) Log::Warn("load ScriptableObject failed: {0}", name);
  return text;
}

void ResourceManager::LoadConfig(std::string_view name,
                                 const std::function<void(std::span<const std::byte>)>& callback) {
  const std::span<const std::byte> bytes = GamePack().Find("table/" + std::string(name));
  if (bytes.empty()) Log::Warn("load config failed: {0}", name);
  callback(bytes);
}
void ResourceManager::LoadMapData(std::string_view name, const std::function<void(std::string_view)>& callback) {
  const std::string_view text = GamePack().FindText("layout/" + std::string(name));
  if (text.empty()) Log::Warn("load config failed: {0}", name);
  callback(text);
}

void ResourceManager::CreateGameObject(std::string_view name, Object* parent,
                                       const std::function<void(Object*)>& callback, float scale, bool startActive) {
  if (name.empty() || !parent) return;
  if (!HasTemplate(name)) return Log::Warn("load prefab failed: {0}", name);
  Object* made = Instantiate(name, parent);
  made->position = {0, 0};
  made->SetActive(startActive);
  if (scale > 0) made->scale = {scale, scale};
  if (callback) callback(made);
}
void ResourceManager::Destroy(Object* object) {
  if (object) object->Destroy();
}
