#include "engine/ShowRows.h"
#include "engine/Text.h"
#include "engine/Toggle.h"
#include "framework/GameEvents.h"
#include "framework/Languages.h"
#include "framework/SavedValues.h"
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
    btnClear->SetActive(false);
    _titleClicks = 0;
  }
  // Erasing everything lies behind more touches than anybody makes by chance.
  void OnClickTitle() {
    constexpr int MANY = 21;
    btnClear->SetActive(++_titleClicks >= MANY);
  }
  void OnClickClear() {
    CloudDataStorage::Clear();
    GlobalEvent::DispatchEvent<EGameEvent::Leave>();
  }
  void OnClickLanguage() { UIManager::OpenPop<UILanguagePop>(); }
  void OnClickAchievements() { SdkManager::Instance().OpenAchievements(); }
  void OnClickSupport() { SdkManager::Instance().OpenSupport(); }
  void OnClickTerms() { KorvoSDK::OPOpenTerms(); }
  void OnClickPrivacy() { KorvoSDK::OPOpenPrivacy(); }

  FIELDS_OF(WindowBase, btnAchievement, btnClear, textVersion)
  ACTIONS(&UILevelSettingPop::OnClickTitle, &UILevelSettingPop::OnClickClear, &UILevelSettingPop::OnClickLanguage,
          &UILevelSettingPop::OnClickAchievements, &UILevelSettingPop::OnClickSupport, &UILevelSettingPop::OnClickTerms,
          &UILevelSettingPop::OnClickPrivacy)

 private:
  Bound<Object> btnAchievement, btnClear;
  Bound<Text> textVersion;
  int _titleClicks = 0;
};
EXPORT_CLASS(UILevelSettingPop)

// All languages, each by its own name. The game speaks it as soon as it is touched.
class UILanguagePop final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    const LanguageCfg* names = LanguageConfig::Get("language_key");
    if (!names) return;
    ShowRows(togTemp, Languages(), [this, names](Toggle& row, const Language& language) {
      row.object->GetBelow<Text>()->SetText(names->*language.column);
      row.SetOn(language.type == SettingModule::Instance().Language(), false);
      row.changed.Set(shown, [type = language.type](bool on) {
        if (on) SettingModule::Instance().SetLanguage(type);
      });
    });
  }

  FIELDS_OF(WindowBase, togTemp)

 private:
  Bound<Toggle> togTemp;
};
EXPORT_CLASS(UILanguagePop)
