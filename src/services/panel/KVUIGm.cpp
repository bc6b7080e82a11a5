/*
 * Keeps one panel for testers, made at the first ShowUI that is let through and from then on
 * switched on and off. Lines to read lie in log, in front of the pages. ShowTitle derives title
 * and sign from the tabs and from whether log is open, so it has to run after either changes.
 */
#include "services/panel/KVUIGm.h"

#include "engine/Template.h"
#include "services/actions/KorvoSDK.h"
#include "services/base/KVLog.h"
#include "services/native/Codes.h"
#include "services/native/KVUCallback.h"

namespace Korvo {
namespace {
// Empty until ShowUI has made the panel; OpenErrorSV drops its lines until then.
Ref<KVUIGm> panel;
}

void KVUIGm::ShowUI() {
  if (!KVLog::IsDebug() || !KorvoSDK::front) return;
  if (panel)
    panel->object->SetActive(true);
  else if (Object* made = Instantiate("KVUIGm", KorvoSDK::front()))
    panel = made->Get<KVUIGm>();
}

void KVUIGm::OnCreated() {
  KVUCallback::Instance().AddOneListener(CODE_SHOW_LOG, [](const std::string& text) { OpenErrorSV({text}); });
  log->closed.Add(life, [this] { ShowTitle(); });
}

void KVUIGm::OpenErrorSV(std::vector<std::string> list, std::vector<std::string> tags) {
  if (!panel) return;
  panel->log->ShowUI(std::move(list), std::move(tags));
  panel->ShowTitle();
}

void KVUIGm::OnClickClose() {
  if (log->object->IsActiveSelf())
    log->Close();
  else if (!tabs.front()->on)
    tabs.front()->SetOn(true);
  else
    object->SetActive(false);
}

void KVUIGm::OnTab(bool) {
  // Both lists are read by one index, so tabs must be no shorter than pages.
  for (std::size_t i = 0; i < pages.size(); ++i) pages[i]->SetActive(tabs[i]->on);
  ShowTitle();
}

void KVUIGm::ShowTitle() {
  const bool isReading = log->object->IsActiveSelf();
  for (const auto& tab : tabs)
    if (tab->on) title->SetText(isReading ? log->Title() : tab->object->GetBelow<Text>()->text);
  sign->SetSprite(tabs.front()->on && !isReading ? "common/glyph_close" : "common/glyph_back");
}
}  // namespace Korvo

using Korvo::KVUIGm;
EXPORT_CLASS(KVUIGm)
