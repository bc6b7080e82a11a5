#include "config/Heroes.h"
#include "config/Levels.h"
#include "config/Towers.h"
#include "engine/Button.h"
#include "engine/Device.h"
#include "engine/ScrollView.h"
#include "engine/ShowRows.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/PlayerModule.h"
#include "player/PlayerName.h"
#include "player/ProfileData.h"
#include "ui/Faces.h"
#include "ui/parts/CollectItem.h"

class UIChangeHeadPop;
class UIChangeNamePop;

namespace {
// The common ones first.
template <class Data, class Config>
void Sort(std::vector<Data>& cards, int Data::*id) {
  std::erase_if(cards, [&](const Data& card) { return !Config::Get(card.*id); });
  std::sort(cards.begin(), cards.end(), [&](const Data& a, const Data& b) {
    return std::pair(Config::Get(a.*id)->Quality, a.*id) < std::pair(Config::Get(b.*id)->Quality, b.*id);
  });
}
}  // namespace

// Who somebody is and who helps him. Argument: his ProfileData. The player's own can be changed here.
class UIProfilePop final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    _data = Arg<ProfileData>(0);
    if (_data.ID.empty()) return OnClickClose();
    _isSelf = _data.ID == PlayerModule::Instance().ID();
    ShowPerson();
    ShowCards();
    scroll->SetNormalized({0, 1});
    if (!_isSelf) return;
    AddListener<EGameEvent::HeadChanged>(
        [this](int head) { ShowPlayer(*frame, *avatar, _data.FrameId, _data.HeadId = head); });
    AddListener<EGameEvent::FrameChanged>(
        [this](int id) { ShowPlayer(*frame, *avatar, _data.FrameId = id, _data.HeadId); });
    AddListener<EGameEvent::NameChanged>([this](const std::string& name) { playerName->SetText(name); });
  }

  void ChangeAvatar() {
    if (_isSelf) UIManager::OpenPop<UIChangeHeadPop>();
  }
  void ChangeName() {
    if (_isSelf) UIManager::OpenPop<UIChangeNamePop>();
  }
  void CopyId() {
    Device::Copy(_data.ID);
    Util::FloatTips("ID_Copied");
  }

  FIELDS_OF(WindowBase, avatar, frame, home, playerName, id, level, star, vipLevel, vipRoot, ownParts, avatarButton,
            scroll, teamRoot, skillRoot, towerRoot, heroTemp, skillTemp, towerTemp)
  ACTIONS(&UIProfilePop::ChangeAvatar, &UIProfilePop::ChangeName, &UIProfilePop::CopyId)

 private:
  void ShowPerson() {
    ShowPlayer(*frame, *avatar, _data.FrameId, _data.HeadId);
    playerName->SetText(PlayerName::Tidy(_data.Name, _data.ID));
    id->SetText("ID:" + _data.ID);
    const int number = _data.TopWave / 100;
    level->SetText(fmt::format("{}-{}", number, _data.TopWave % 100));
    star->SetText(fmt::format("{}", _data.Star));
    vipLevel->SetText(fmt::format("VIP {}", _data.VipLevel));
    vipRoot->SetActive(_data.VipLevel >= 0);
    if (const LevelCfg* row = LevelConfig::Get(number)) home->SetSprite(row->Icon);
    for (const Bound<Object>& part : ownParts) part->SetActive(_isSelf);
    avatarButton->SetEnabled(_isSelf);
  }

  void ShowCards() {
    std::vector<HeroData> heroes;
    for (const auto& [id, level] : _data.Heroes) heroes.push_back({.ID = id, .Level = level, .IsUnlock = true});
    Sort<HeroData, RoleConfig>(heroes, &HeroData::ID);
    ShowRows(heroTemp, heroes, [](HeroItem& card, const HeroData& hero) { card.SetData(hero, true); });
    teamRoot->SetActive(!heroes.empty());

    std::vector<TowerData> skills, towers;
    for (int id : _data.Skills) skills.push_back({.TowerId = id, .Unlock = true, .TowerType = ETowerType::Skill});
    for (const auto& [id, level] : _data.Towers)
      towers.push_back({.TowerId = id, .Level = level, .Unlock = true, .TowerType = ETowerType::Tower});
    ShowTowers(*skillRoot, skillTemp, skills);
    ShowTowers(*towerRoot, towerTemp, towers);
  }
  static void ShowTowers(Object& root, const Bound<TowerItem>& sample, std::vector<TowerData>& towers) {
    Sort<TowerData, TowerInfoConfig>(towers, &TowerData::TowerId);
    for (TowerData& tower : towers) tower.Quality = TowerInfoConfig::Get(tower.TowerId)->Quality;
    ShowRows(sample, towers, [](TowerItem& card, const TowerData& tower) { card.SetData(tower, true); });
    root.SetActive(!towers.empty());
  }

  ProfileData _data;
  bool _isSelf = false;
  Bound<Image> avatar, frame, home;
  Bound<Text> playerName, id, level, star, vipLevel;
  Bound<Object> vipRoot, teamRoot, skillRoot, towerRoot;
  std::vector<Bound<Object>> ownParts;  // seen by the player himself
  Bound<Button> avatarButton;
  Bound<ScrollView> scroll;
  Bound<HeroItem> heroTemp;
  Bound<TowerItem> skillTemp, towerTemp;
};
EXPORT_CLASS(UIProfilePop)
