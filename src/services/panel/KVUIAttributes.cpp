/*
 * Lists what the strategy asks of the player and what analytics hears of him. On enabling,
 * KVUIAttributes lets the profile prepare itself, builds _all and gives the list its size and a
 * function that fills a row by index. Computed values are taken at that moment, while fields of
 * the profile are read when their row is shown. A field can be edited in its row, which writes to
 * the profile and then shows the outcome.
 */
#include "engine/Image.h"
#include "engine/InputField.h"
#include "engine/RecycleList.h"
#include "services/panel/KVHinit.h"
#include "services/profile/KVDUserAttributeMgr_New.h"
#include "services/profile/KVDUserData.h"
#include "services/strategy/KVOPSUserPortrait.h"

namespace Korvo {
namespace {
// What the strategy asks most: fields of the profile, which may be written, and what is computed.
constexpr const char* CONDITIONS[] = {"u_lv_max",
                                      "c_lv_times_winning",
                                      "u_tag_list",
                                      "days_since_install",
                                      "days_played",
                                      "video_ecpm",
                                      "interstitial_ecpm",
                                      "seconds_since_interstitial",
                                      "seconds_since_video",
                                      "seconds_in_game",
                                      "today_interstitials",
                                      "today_videos",
                                      "today_starts",
                                      "today_wins",
                                      "today_purchases",
                                      "win_rate_3_days",
                                      "rfm",
                                      "u_iap_times"};

// A Heading has just a name, a Value carries text fixed when the list is built, and a Field is
// looked up in the profile under its name.
struct Attribute {
  enum Kind { Heading, Value, Field } kind = Heading;
  std::string name, value;  // that of a field is read when it is shown
};

std::string Read(std::string_view name) { return ToText(KVDUserData::GetInstance().Field(name)); }
}  // namespace

class KVUIAttribute final : public Component {
 public:
  void Show(const Attribute& shown) {
    object->SetName(shown.name);  // by which a play script finds it
    const bool isHeading = shown.kind == Attribute::Heading, isField = shown.kind == Attribute::Field;
    ground->object->SetActive(!isHeading);
    label->SetStyle(isHeading ? "heading" : "remark");
    if (isHeading) ParseColour("yellow.1", label->colour);
    label->object->size.x = isHeading ? 620 : 372;
    label->SetText(shown.name);
    fact->SetText(shown.value);
    value->object->SetActive(isField);
    value->SetText(isField ? Read(shown.name) : "", false);  // he may have written it since
  }
  void OnEdited(const std::string& written) {
    // Show gave the object the name of the field, and that name is the key here. Renaming the
    // object between the two would write to another field.
    const std::string& name = object->Name();
    const std::string before = Read(name);
    // Leaving the box without a change neither writes nor shows a toast.
    if (written == before) return;
    // Without a result the text was refused: the toast says so, and the box goes back to what the
    // field held before.
    const auto now = KVUtil::Amend(KVDUserData::GetInstance().Field(name), written);
    KVHinit::ShowUI(now ? fmt::format("{} is {}", name, *now) : fmt::format("{} can't be \"{}\"", name, written));
    value->SetText(now.value_or(before), false);
  }
  Bound<Image> ground;
  Bound<Text> label, fact;
  Bound<InputField> value;
  FIELDS_OF(Component, ground, label, fact, value)
  ACTIONS(&KVUIAttribute::OnEdited)
};

// What the services know of the player: what the strategy asks, and what analytics is told.
class KVUIAttributes final : public Component {
 public:
  void OnEnabled() override {
    // These calls come before the list is built, since the rows read the profile as soon as they
    // are shown.
    KVDUserData& my = KVDUserData::GetInstance();
    my.InitCommonProperties();
    my.InitAllLvTimesStartPre();
    my.InitAllLvConsumePre();
    _all = {{Attribute::Heading, "What the strategy asks", ""}};
    // A name that the profile knows as a field gets a row that can be edited; the others are asked
    // of the portrait, as whole numbers.
    for (const char* name : CONDITIONS)
      if (my.Field(name).type)
        _all.push_back({Attribute::Field, name, ""});
      else
        _all.push_back(
            {Attribute::Value, name, std::to_string(KVOPSUserPortrait::Instance().GetUserPortraitByInt(name))});
    _all.push_back({Attribute::Heading, "What analytics hears of him", ""});
    for (const char* name : KVDUserAttributeMgr_New::Names()) _all.push_back({Attribute::Field, name, ""});
    _all.push_back({Attribute::Field, "u_res_list", ""});
    list->Show(_all.size(), [this](KVUIAttribute& row, int i) { row.Show(_all[static_cast<std::size_t>(i)]); });
  }
  Bound<RecycleList> list;
  FIELDS_OF(Component, list)

 private:
  // The rows are filled from here by index whenever the list asks, so a change of its size needs a
  // new list->Show.
  std::vector<Attribute> _all;
};
}  // namespace Korvo

using Korvo::KVUIAttribute;
using Korvo::KVUIAttributes;
EXPORT_CLASS(KVUIAttribute)
EXPORT_CLASS(KVUIAttributes)
