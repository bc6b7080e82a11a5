/*
 * Draws a tab, giving the same sprite and name to each bound Image and Text, and ties its Toggle
 * to the caller's action.
 */
#include "ui/parts/IconTab.h"

void IconTab::Show(const std::string& icon, const std::string& name, bool isRed) {
  for (Image* image : icons) image->SetSprite(icon);
  for (Text* text : names) text->SetText(name);
  red->SetActive(isRed);
}

void IconTab::Offer(const Life& owner, bool isChosen, std::function<void()> choose) {
  Toggle& toggle = *object->Get<Toggle>();
  toggle.SetOn(isChosen, false);
  // Turning off is a change too, so `choose` runs only when `on` is true.
  toggle.changed.Set(owner, [choose = std::move(choose)](bool on) {
    if (on) choose();
  });
}
EXPORT_CLASS(IconTab)
