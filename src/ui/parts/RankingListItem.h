#pragma once
#include "engine/Image.h"
#include "engine/Text.h"
#include "engine/Toggle.h"
#include "player/RankingData.h"

// A row of a ranking: who somebody is and how far he has come.
class RankingListItem final : public Component {
 public:
  void Show(const RankingData& data, bool isSelf, bool isUnranked = false);
  void SlideIn(float after) const;

  FIELDS_OF(Component, body, background, highlight, rankIcon, rankText, unrankedText, frame, avatar, playerName,
            vipRoot, vipLevel, levelProgress, starCount)

 private:
  Bound<Object> body, highlight, unrankedText, vipRoot;
  Bound<Image> background, rankIcon, frame, avatar;
  Bound<Text> rankText, playerName, vipLevel, levelProgress, starCount;
};

// The medal of the first three ranks; others have none.
bool ShowMedal(Image& icon, int rank);

// Of the tabs in their order.
ELevelMode ChosenMode(const std::vector<Bound<Toggle>>& tabs);
