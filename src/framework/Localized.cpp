// What changes with the language, and never otherwise.
#include "engine/Clips.h"
#include "engine/Image.h"
#include "engine/Text.h"
#include "framework/GameEvents.h"
#include "framework/SettingModule.h"
#include "framework/Util.h"

namespace {
template <class Base>
class Localized : public Base {
 public:
  void OnEnabled() override {
    Translate();
    GlobalEvent::AddEvent<EGameEvent::LanguageChange>(this->active, [this] { Translate(); });
  }

 protected:
  virtual void Translate() = 0;
  // What a list has at the place of the language in the other one; nothing if it is not there.
  template <class T>
  static const T* Find(const std::vector<ELanguageType>& languages, const std::vector<T>& values) {
    const auto at = std::find(languages.begin(), languages.end(), SettingModule::Instance().Language());
    const auto i = static_cast<std::size_t>(at - languages.begin());
    return i < values.size() && at != languages.end() ? &values[i] : nullptr;
  }
};

template <class Base>
class Label : public Localized<Base> {
 public:
  TextKey key;
  FIELDS_OF(Text, key)

 private:
  void Translate() override {
    if (!key.empty()) this->SetText(Util::GetLocalize(key));
  }
};
}  // namespace

// <LocalizedText key="btn_ok" style="button"/>. Bind it as a Text. Without a key it is a plain one, for shared
// templates.
class LocalizedText final : public Label<Text> {};
EXPORT_CLASS(LocalizedText)

// The same on the board.
class LocalizedText3d final : public Label<WorldText> {};
EXPORT_CLASS(LocalizedText3d)

// <Image sprite="title/en" LocalizedSprite.languages="German" LocalizedSprite.sprites="title/de"/>. It keeps its
// picture in a language that has none.
class LocalizedSprite final : public Localized<Component> {
 public:
  std::vector<ELanguageType> languages;
  std::vector<Picture> sprites;
  FIELDS_OF(Component, languages, sprites)

 private:
  void Translate() override {
    auto* image = object->Get<PictureRenderer>();
    const Picture* sprite = Find(languages, sprites);
    if (image && sprite && !sprite->empty()) image->SetSprite(std::string_view(*sprite));
  }
};
EXPORT_CLASS(LocalizedSprite)

// The same for the skin of a Clips.
class LocalizedSkeleton final : public Localized<Component> {
 public:
  std::vector<ELanguageType> languages;
  std::vector<std::string> skins;
  FIELDS_OF(Component, languages, skins)

 private:
  void Translate() override {
    auto* clips = object->Get<Clips>();
    const std::string* skin = Find(languages, skins);
    if (clips && skin && clips->HasSkin(*skin)) clips->SetSkin(*skin);
  }
};
EXPORT_CLASS(LocalizedSkeleton)
