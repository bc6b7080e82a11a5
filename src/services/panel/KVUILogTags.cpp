/*
 * Lets a tester choose tags and read the lines kept under them. Enabling the page forgets the last
 * choice and builds a toggle for each tag in three groups. The toggles add to _tags or remove from
 * it, and ShowCount repeats the choice in words. ViewLog fetches the texts from KVUText and hands
 * them to KVUIGm with their tags.
 */
#include "engine/ShowRows.h"
#include "engine/Text.h"
#include "engine/Toggle.h"
#include "services/base/KVUText.h"
#include "services/panel/KVUIGm.h"

namespace Korvo {
// Chooses whose lines to read: of places of the game, of parts of the services, of the device.
class KVUILogTags final : public Component {
 public:
  void OnEnabled() override {
    _tags.clear();
    const auto show = [this](const Bound<Toggle>& sample, const auto& tags) {
      ShowRows(sample, tags, [this](Toggle& row, const std::string& tag) {
        row.object->SetName(tag);
        row.object->GetBelow<Text>()->SetText(tag);
        // Goes with the cleared _tags: a row left on would promise a tag that isn't chosen.
        row.SetOn(false, false);
        // The tag is captured as a copy, since the listener outlives the list it came from.
        row.changed.Set(life, [this, tag](bool isOn) { isOn ? SetLogTag(tag) : RemoveLogTag(tag); });
      });
    };
    const std::vector<std::string> places = KVUText::Instance().GetNodeNames();
    ofPlaces->SetActive(!places.empty());
    show(placeTemp, places);
    show(categoryTemp, std::vector<std::string>{"Strategy", "AutoEvent", "DynamicLevel", "Event", "DeepLink", "Ads",
                                                "Push", "Adjust", "Firebase", "CloudStorage", "Game", "TikTok"});
    // As the device names its own lines.
    show(nativeTemp,
         std::vector<std::string>{"native_ads", "native_billing", "native_push", "native_adjust", "native_firebase",
                                  "native_consent", "native_cloud", "native_games", "native_link", "native_crash"});
    ShowCount();
  }

  void SetLogTag(const std::string& tag) {
    // A tag is kept once, in the order of choosing, which is also the order of the words on the
    // button.
    if (std::find(_tags.begin(), _tags.end(), tag) == _tags.end()) _tags.push_back(tag);
    ShowCount();
  }
  void RemoveLogTag(const std::string& tag) {
    std::erase(_tags, tag);
    ShowCount();
  }
  void ViewLog() {
    // No choice means everything. ALL goes along as the tag, by which the log leaves out names in
    // its title and knows what to remove when cleared.
    if (_tags.empty())
      KVUIGm::OpenErrorSV(KVUText::Instance().GetAllText(), {KVUText::ALL});
    else
      KVUIGm::OpenErrorSV(KVUText::Instance().GetText(_tags), _tags);
  }

  Bound<Object> ofPlaces;
  Bound<Toggle> placeTemp, categoryTemp, nativeTemp;
  Bound<Text> read;
  FIELDS_OF(Component, ofPlaces, placeTemp, categoryTemp, nativeTemp, read)
  ACTIONS(&KVUILogTags::ViewLog)

 private:
  void ShowCount() {
    read->SetText(_tags.empty() ? "Read everything" : "Read " + fmt::to_string(fmt::join(_tags, ", ")));
  }
  std::vector<std::string> _tags;
};
}  // namespace Korvo

using Korvo::KVUILogTags;
EXPORT_CLASS(KVUILogTags)
