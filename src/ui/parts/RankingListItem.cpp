/*
 * Fills a ranking row from its data, with medal, ground and highlight chosen by rank and by
 * whether it is the player's own. Two helpers work without a row: one draws medals, the other
 * turns the chosen tab into a level mode.
 */
#include "ui/parts/RankingListItem.h"

#include "engine/Tween.h"
#include "player/PlayerName.h"
#include "ui/Faces.h"

bool ShowMedal(Image& icon, int rank) {
  constexpr const char* MEDALS[] = {"icon/1st-place-medal", "icon/2nd-place-medal", "icon/3rd-place-medal"};
  const bool isMedal = rank >= 1 && rank <= 3;
  icon.object->SetActive(isMedal);
  if (isMedal) icon.SetSprite(MEDALS[rank - 1]);
  return isMedal;
}

ELevelMode ChosenMode(const std::vector<Bound<Toggle>>& tabs) {
  const auto chosen = std::find_if(tabs.begin(), tabs.end(), [](const Bound<Toggle>& tab) { return tab->on; });
  // The position becomes the enum value, so the tabs must stand in the order of ELevelMode. The
  // third tab gives value 2; with none on it is Normal.
  return chosen == tabs.end() ? ELevelMode::Normal : static_cast<ELevelMode>(chosen - tabs.begin());
}

void RankingListItem::Show(const RankingData& data, bool isSelf, bool isUnranked) {
  constexpr const char* GROUNDS[] = {"common/paper", "quality/row_7", "quality/row_1", "quality/row_5"};
  // Since his best result he may have got another name and face.
  const ProfileData info = isSelf ? ProfileData::GenerateSelfData(ELevelMode::Normal, 0) : data.Info;
  // A slide still under way would go on moving the body after the reset to 0.
  Tween::Stop(body);
  body->position = {0, 0};

  const bool isMedal = ShowMedal(*rankIcon, isUnranked ? -1 : data.Rank);
  rankText->object->SetActive(!isMedal && !isUnranked);
  rankText->SetText(fmt::format("{}", data.Rank));
  unrankedText->SetActive(isUnranked);
  // Index 0 is the plain ground, 1 to 3 belong to the medals: rank 2 takes "quality/row_1". The
  // check of isMedal keeps other ranks from reading past the array.
  background->SetSprite(isSelf ? "quality/row_3" : GROUNDS[isMedal ? data.Rank : 0]);
  highlight->SetActive(isSelf);

  ShowPlayer(*frame, *avatar, info.FrameId, info.HeadId);
  // Level 0 still shows the VIP sign; only a negative one hides it and puts the name back at 0.
  const bool hasVip = info.VipLevel >= 0;
  playerName->SetText(PlayerName::Tidy(info.Name, info.ID));
  playerName->object->position.y = hasVip ? 20 : 0;
  vipRoot->SetActive(hasVip);
  vipLevel->SetText(fmt::format("{}", info.VipLevel));
  levelProgress->SetText(data.GetProgressText());
  starCount->SetText(fmt::format("({})", data.Info.Star));
}

void RankingListItem::SlideIn(float after) const {
  Tween::MoveX(body, 0).From({720, 0}).For(.25f).After(after).Unscaled();
}

EXPORT_CLASS(RankingListItem)
