#include "config/Texts.h"
#include "engine/ShowRows.h"
#include "engine/Text.h"
#include "engine/Toggle.h"
#include "framework/SdkManager.h"
#include "framework/SettingModule.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "services/actions/KorvoSDK.h"

using Korvo::KorvoSDK;

class UILanguagePop;

// Music, sounds, vibration, the language, and what else one may want to know.
class UILevelSettingPop final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    btnAchievement->SetActive(KorvoSDK::UTIsFromGP());
    textVersion->SetText(fmt::format("v{}.{}", KorvoSDK::UTGetVersionName(), KorvoSDK::OPStrategyVersion()));
  }
  void OnClickLanguage() { UIManager::OpenPop<UILanguagePop>(); }
  void OnClickAchievements() { SdkManager::Instance().OpenAchievements(); }
  void OnClickSupport() { SdkManager::Instance().OpenSupport(); }
  void OnClickTerms() { KorvoSDK::OPOpenTerms(); }
  void OnClickPrivacy() { KorvoSDK::OPOpenPrivacy(); }

  FIELDS_OF(WindowBase, btnAchievement, textVersion)
  ACTIONS(&UILevelSettingPop::OnClickLanguage, &UILevelSettingPop::OnClickAchievements,
          &UILevelSettingPop::OnClickSupport, &UILevelSettingPop::OnClickTerms, &UILevelSettingPop::OnClickPrivacy)

 private:
  Bound<Object> btnAchievement;
  Bound<Text> textVersion;
};
EXPORT_CLASS(UILevelSettingPop)

// All languages, each by its own name. The game speaks it as soon as it is touched.
class UILanguagePop final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    const LanguageCfg* names = LanguageConfig::Get("language_key");
    std::vector<ELanguageType> languages;
    for (const EnumMember& language : EnumMembers<ELanguageType>())
      if (language.value > 0 && names) languages.push_back(static_cast<ELanguageType>(language.value));
    ShowRows(togTemp, languages, [this, names](Toggle& row, ELanguageType language) {
      row.object->GetBelow<Text>()->SetText(Util::GetLocalize(*names, language));
      row.SetOn(language == SettingModule::Instance().Language(), false);
      row.changed.Set(shown, [language](bool on) {
        if (on) SettingModule::Instance().SetLanguage(language);
      });
    });
  }

  FIELDS_OF(WindowBase, togTemp)

 private:
  Bound<Toggle> togTemp;
};
EXPORT_CLASS(UILanguagePop)
