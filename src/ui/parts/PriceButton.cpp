/*
 * Draws a price as sprite, text, icon and counter. Each way of showing starts with Paint, which
 * resets what the last one left, and then adds its own parts. Only a price in props is kept up to
 * date: PropChange leads to ShowEnough, which colours the count by what the bag holds.
 */
#include "ui/parts/PriceButton.h"

#include "config/Props.h"
#include "framework/GameEvents.h"
#include "framework/Util.h"
#include "player/ActivityModule.h"
#include "player/BagModule.h"
#include "player/IAPManager.h"
#include "player/TimesModule.h"
#include "ui/Faces.h"
#include "ui/Texts.h"
#include "ui/parts/AdButtonProtection.h"

void PriceButton::OnEnabled() {
  GlobalEvent::AddEvent<EGameEvent::PropChange>(active, [this] { ShowEnough(); });
  ShowEnough();
}

void PriceButton::Show(const Price& what, bool isThere) {
  if (what.type == EBuyType::Share) return ShowShares(what.count, isThere);
  const bool isForSale = what.type == EBuyType::Ad || what.type == EBuyType::Iap;
  Paint(isForSale ? "common/button_yellow" : "common/button_green",
        what.type == EBuyType::Iap ? IAPManager::GetPrice(what.id) : Util::GetLocalize("Shop_BtnText_Free"), isThere);
  // Must follow Paint, which empties _price; otherwise ShowEnough would find no Prop price and
  // leave the text for free things on the button.
  _price = what;
  if (what.type == EBuyType::Ad) {
    object->Get<AdButtonProtection>()->SetEnabled(true);
    // The counter appears only if more than one view is allowed.
    times->SetActive(TimesModule::GetMaxTimesByAd(what.id) > 1);
    timesText->SetText(TimesLeft(static_cast<EAd>(what.id)));
  }
  const PropCfg* prop = what.type == EBuyType::Prop ? PropConfig::Get(what.id) : nullptr;
  icon->object->SetActive(prop);
  if (prop) icon->SetSprite(PictureOf(*prop));
  // For a Prop price this replaces the text that Paint has just set with the count.
  ShowEnough();
}

void PriceButton::ShowShares(int needed, bool isThere) {
  Paint("common/button_blue", Util::GetLocalize("btn_share"), isThere);
  icon->object->SetActive(true);
  icon->SetSprite("icon/speech-balloon");
  times->SetActive(needed > 1);
  timesText->SetText(fmt::format("{}/{}", ActivityModule::Instance().Shares(), needed));
}

void PriceButton::ShowText(std::string_view text, bool isThere) {
  Paint("common/button_green", text, isThere);
  // Paint leaves the icon alone, so whoever calls it has to show or hide the icon.
  icon->object->SetActive(false);
}

void PriceButton::Paint(std::string_view sprite, std::string_view text, bool isThere) {
  // Without this a later PropChange would write the old count over a text such as "Claimed".
  _price = {};
  object->Get<Image>()->SetSprite(sprite);
  object->grey = isThere ? 0 : 1;
  price->SetText(text);
  times->SetActive(false);
  AdButtonProtection* ad = object->Get<AdButtonProtection>();
  ad->SetEnabled(false);
  ad->goAd->SetActive(false);
}

void PriceButton::ShowEnough() {
  if (_price.type != EBuyType::Prop) return;
  const std::string count = Extend::ToShort(_price.count);
  const bool isEnough = BagModule::Instance().IsEnough(_price.id, _price.count);
  price->SetText(isEnough ? count : fmt::format("<color=red.0>{}</color>", count));  // on green
}
EXPORT_CLASS(PriceButton)
