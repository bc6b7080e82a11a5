#include <fmt/ranges.h>

#include "app/Complaints.h"
#include "app/Script.h"
#include "engine/Button.h"
#include "engine/Pointer.h"
#include "engine/Random.h"
#include "engine/Screen.h"
#include "framework/Languages.h"
#include "framework/SettingModule.h"
#include "framework/TimeHelper.h"
#include "framework/UIManager.h"
#include "services/native/StandIn.h"
#include "start/GameManager.h"

// Ten fingers without a plan, and a phone that does as it likes. They love what they have not touched yet and know the
// places of scripts by name, so they find their way deep into the game.

namespace {
constexpr double BORED = 90;        // seconds with the same things to touch: the game is stuck
constexpr double STANDSTILL = 15;   // seconds in which time stands still, and no window says why
constexpr std::size_t MEMORY = 12;  // touches that a message tells of

class Toddler {
 public:
  explicit Toddler(int line) : _random(Random::Looks().State() + static_cast<std::uint64_t>(line)) {
    Korvo::StandIn::Instance().showVideo = [this](const std::string& node, std::function<void(bool)> answer) {
      const int how = _random.Int(0, 4);
      if (how == 0) return _showAd(node, std::move(answer));
      if (how < 3) answer(how == 1);  // otherwise nobody hears of it again
    };
  }
  ~Toddler() {
    Korvo::StandIn::Instance().showVideo = _showAd;
    Pointer::CancelAll();
  }

  void OnFrame() {
    if (Chance(.002f)) Disturb();
    for (std::size_t finger = 0; finger < _hands.size(); ++finger) Use(static_cast<int>(finger), _hands[finger]);
    if (GameTime::Frame() % 30 == 0) LookAround();
  }

 private:
  struct Hand {
    glm::vec2 from{0, 0}, to{0, 0};
    int frames = 0, left = 0;
  };

  bool Chance(float chance) { return _random.Float(0, 1) < chance; }
  template <class List>
  const auto& Any(const List& list) {
    return list[static_cast<std::size_t>(_random.Int(0, static_cast<int>(std::size(list))))];
  }

  void Note(std::string what) {
    _touched.push_back(std::move(what));
    if (_touched.size() > MEMORY) _touched.erase(_touched.begin());
  }

  void Use(int finger, Hand& hand) {
    if (!Pointer::Get(finger).isDown) {
      if (!Chance(finger == 0 ? .06f : .003f)) return;
      hand.from = hand.to = Choose();
      hand.frames = Chance(.1f) ? _random.Int(30, 120) : _random.Int(1, 6);
      if (Chance(.35f)) hand = {hand.from, Choose(), _random.Int(3, 60)};
      hand.left = hand.frames;
      return Pointer::Press(finger, hand.from);
    }
    if (--hand.left <= 0) return Pointer::Release(finger, hand.to);
    const float way = 1 - static_cast<float>(hand.left) / static_cast<float>(hand.frames);
    Pointer::Move(finger, hand.from + (hand.to - hand.from) * way);
  }

  glm::vec2 Choose() {
    static constexpr std::pair<std::string_view, int> PLACES[] = {
        {"hand", 0}, {"offer", 0}, {"twin", 2}, {"slot", 8}, {"cell", 100}};
    glm::vec2 at{_random.Float(0, Screen::Size().x), _random.Float(0, Screen::Size().y)};
    if (Chance(.5f)) {
      const auto& [name, most] = Any(PLACES);
      const double number = _random.Int(1, most + 1);
      if (FindWord(&ScriptTopic::places, name)->find({&number, most > 0 ? 1u : 0u}, at).empty()) {
        Note(most > 0 ? fmt::format("{} {}", name, number) : std::string(name));
        return at;
      }
    }
    const std::vector<std::string> all = WithinReach();
    if (all.empty() || Chance(.3f)) {
      Note(fmt::format("at {:.0f} {:.0f}", at.x, at.y));
      return at;
    }
    const std::string &one = Any(all), &other = Any(all);
    const std::string& chosen = _known[one] <= _known[other] ? one : other;
    ++_known[chosen];
    Note(chosen);
    return Pointer::PlaceOf(*Scene::Find(chosen)).value_or(at);
  }

  // Whatever can be clicked and is not covered.
  static std::vector<std::string> WithinReach() {
    std::vector<Component*> all;
    Scene::Root()->CollectBelow(all);
    std::vector<std::string> found;
    for (const Component* one : all) {
      const Button* button = dynamic_cast<const Button*>(one);
      const bool isClicked = one->Class().pointerCalls & (1 << static_cast<int>(PointerCall::Click));
      if (!isClicked || !one->IsRunning() || (button && !button->interactable)) continue;
      const auto at = Pointer::PlaceOf(*one->object);
      const Object* under = at ? Pointer::Under(*at) : nullptr;
      if (under && under->IsBelow(one->object)) found.push_back(one->object->Path());
    }
    return found;
  }

  void Disturb() {
    static constexpr glm::vec2 SIZES[] = {{720, 1280}, {720, 1600}, {1080, 2400}, {1536, 2048}, {1280, 720}};
    GameManager& game = GameManager::Instance();
    switch (_random.Int(0, 4)) {
      case 0:
        Note("put aside");
        Pointer::CancelAll();
        game.OnApplicationPause(true);
        game.OnApplicationPause(false);
        return game.OnApplicationFocus(true);
      case 1:
        Screen::SetWindow(Any(SIZES));
        return Note(fmt::format("size {} {}", Screen::Window().x, Screen::Window().y));
      case 2: {
        const ELanguageType language = Any(Languages()).type;
        Note(fmt::format("language {}", EnumName(language)));
        return SettingModule::Instance().SetLanguage(language);
      }
      case 3:
        if (Chance(.8f)) return;
        Note("midnight");
        TimeHelper::SyncTimeStamp(TimeHelper::GetZeroTimeStamp() - 1);
    }
  }

  void LookAround() {
    const double now = GameTime::UnscaledNow();
    if (std::string problem = Complaints::Rest(); !problem.empty()) Fail(problem);
    if (std::vector<std::string> all = WithinReach(); all != _seen) _seen = std::move(all), _newAt = now;
    if (now - _newAt > BORED) Fail(fmt::format("nothing leads on from here: {}", fmt::join(_seen, ", ")));
    if (!GameTime::IsPaused() || UIManager::HasUpLayerUI(EWindowLayer::Popup)) _movedAt = now;
    if (now - _movedAt > STANDSTILL) Fail(fmt::format("time stands still: {}", GameTime::PauseReason()));
  }
  [[noreturn]] void Fail(const std::string& problem) const {
    throw Script::Failure(fmt::format("{}\nafter {}", problem, fmt::join(_touched, "\n      ")));
  }

  Random _random;
  const Korvo::StandIn::Ad _showAd = Korvo::StandIn::Instance().showVideo;
  std::array<Hand, Pointer::FINGERS> _hands;
  std::map<std::string, int> _known;  // how often it was touched
  std::vector<std::string> _touched, _seen;
  double _newAt = GameTime::UnscaledNow(), _movedAt = _newAt;
};

Task<> Fumble(Script& script) {
  const double seconds = script.TakeSeconds();
  co_await Until([] { return GameManager::Instance().IsInit(); });
  const double end = GameTime::UnscaledNow() + seconds;
  for (Toddler toddler(script.Line()); GameTime::UnscaledNow() < end; co_await NextFrame()) toddler.OnFrame();
}

constexpr ScriptCommand COMMANDS[] = {{"fumble", "fumble 60s", Fumble}};
}  // namespace

ScriptTopic ToddlerTopic() { return {.commands = COMMANDS, .values = {}, .places = {}}; }
