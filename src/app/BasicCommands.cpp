#include <bit>
#include <glm/geometric.hpp>

#include "app/Complaints.h"
#include "app/Script.h"
#include "app/Touch.h"
#include "config/Config.h"
#include "engine/Button.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/InputField.h"
#include "engine/Pack.h"
#include "engine/Pictures.h"
#include "engine/Pointer.h"
#include "engine/RecycleList.h"
#include "engine/Renderer.h"
#include "engine/Screen.h"
#include "engine/Text.h"
#include "engine/Tween.h"
#include "framework/TimeHelper.h"

// What any game could do: fingers, waiting, looking.

namespace {
using Failure = Script::Failure;

constexpr double PATIENCE = 30;  // seconds a script waits for what it was promised

// Says why something is not so, or nothing.
using Test = std::function<std::string()>;

Task<> WaitFor(Test test, double patience = PATIENCE) {
  const double end = GameTime::UnscaledNow() + patience;
  for (std::string problem = test(); !problem.empty(); problem = test()) {
    if (GameTime::UnscaledNow() > end) throw Failure(fmt::format("{}, after {:g} seconds", problem, patience));
    co_await NextFrame();
  }
}

// ---- objects

bool IsVisible(const Object* object) {
  if (!object->IsActive()) return false;
  for (; object; object = object->Parent())
    if (object->alpha < .01f || object->scale.x == 0 || object->scale.y == 0) return false;
  return true;
}

std::string FindSeen(const std::string& address, glm::vec2& at) {
  const Object* object = Scene::Find(address);
  if (!object) return "there is no " + address;
  if (!IsVisible(object)) return address + " is hidden";
  const auto place = Pointer::PlaceOf(*object);
  const glm::vec2 screen = Screen::Size();
  if (!place || place->x < 0 || place->y < 0 || place->x > screen.x || place->y > screen.y)
    return address + " is not on the screen";
  at = *place;
  return {};
}

// Seen, at the place where it was a frame ago, and nothing on the way that comes to an end by itself.
Test IsStill(std::string address) {
  return [address = std::move(address), last = glm::vec2{-1e6f, 0}]() mutable {
    glm::vec2 at{0, 0};
    if (std::string problem = FindSeen(address, at); !problem.empty()) return problem;
    bool isMoving = glm::distance(at, std::exchange(last, at)) > .5f;
    for (const Object* o = Scene::Find(address); o && !isMoving; o = o->Parent()) isMoving = Tween::IsMoving(o, false);
    return isMoving ? address + " still moves" : "";
  };
}

// Whether a finger would reach it.
std::string FindFree(const std::string& address, glm::vec2& at) {
  if (std::string problem = FindSeen(address, at); !problem.empty()) return problem;
  const Object *own = Scene::Find(address), *under = Pointer::Under(at);
  if (const Button* button = own->Get<Button>(); button && button->IsResting())
    return fmt::format("{} takes no touch yet", address);
  if (under && (under->IsBelow(own) || own->IsBelow(under))) return {};
  return fmt::format("{} cannot be touched: {}", address, under ? under->Path() + " lies above it" : "it takes none");
}

// ---- places

// "Window/child", "at 360 640" or a word of the topics. It is looked for when it is needed: what is there may move.
struct Place {
  std::string object;
  const ScriptPlace* named = nullptr;
  std::vector<double> numbers;

  std::string Find(glm::vec2& at) const {
    if (named) return named->find(numbers, at);
    return FindSeen(object, at);
  }
  // Waits until a finger would reach it.
  Task<glm::vec2> Reach() const {
    glm::vec2 at{0, 0};
    if (!named) co_await WaitFor(IsStill(object));
    co_await WaitFor([this, &at] { return named ? Find(at) : FindFree(object, at); });
    co_return at;
  }
};

Place TakePlace(Script& script) {
  Place place{.object = script.Take()};
  place.named = FindWord(&ScriptTopic::places, place.object);
  for (int i = place.named ? place.named->numbers : 0; i > 0; --i) place.numbers.push_back(script.TakeNumber());
  return place;
}

glm::vec2 FindNow(const Place& place) {
  glm::vec2 at{0, 0};
  if (std::string problem = place.Find(at); !problem.empty()) throw Failure(problem);
  return at;
}

// ---- tests

// What reads it. Some need a number behind their name.
std::function<std::string()> TakeValue(Script& script, const std::string& name) {
  const ScriptValue* value = FindWord(&ScriptTopic::values, name);
  if (!value) throw std::invalid_argument(fmt::format("there is no value '{}'", name));
  if (!value->readOf) return value->read;
  return [value, number = static_cast<int>(script.TakeNumber())] { return value->readOf(number); };
}

// "is X", "has X", "< X" and so on.
std::function<bool(const std::string&)> TakeComparison(Script& script) {
  const std::string how = script.Take();
  if (how == "is" || how == "has")
    return [isWhole = how == "is", wanted = script.Take()](const std::string& text) {
      return isWhole ? text == wanted : text.find(wanted) != text.npos;
    };
  bool (*compare)(double, double) = how == "<"    ? [](double a, double b) { return a < b; }
                                    : how == ">"  ? [](double a, double b) { return a > b; }
                                    : how == "<=" ? [](double a, double b) { return a <= b; }
                                    : how == ">=" ? [](double a, double b) { return a >= b; }
                                                  : nullptr;
  if (!compare) throw std::invalid_argument(fmt::format("'{}' compares nothing", how));
  return [compare, wanted = script.TakeNumber()](const std::string& text) {
    double number = 0;
    return ParseDouble(text, number) && compare(number, wanted);
  };
}

Test TakeTest(Script& script) {
  const std::string what = script.Take(), name = script.Take();
  if (what == "log") return [name] { return Complaints::Take(name) ? "" : fmt::format("nobody logged \"{}\"", name); };
  if (what == "seen" || what == "gone")
    return [=] {
      glm::vec2 at{0, 0};
      std::string problem = FindSeen(name, at);
      if (what == "seen") return problem;
      return problem.empty() ? name + " is still there" : "";
    };
  if (what == "free")
    return [=] {
      glm::vec2 at{0, 0};
      return FindFree(name, at);
    };
  if (what == "value")
    return [name, read = TakeValue(script, name), isRight = TakeComparison(script)] {
      const std::string is = read();
      return isRight(is) ? "" : fmt::format("{} is {}", name, is);
    };
  if (what == "text")
    return [name, isRight = TakeComparison(script)] {
      glm::vec2 at{0, 0};
      if (std::string problem = FindSeen(name, at); !problem.empty()) return problem;
      const Text* text = Scene::Find(name)->GetBelow<Text>();
      if (!text) return name + " shows no text";
      return isRight(text->text) ? "" : fmt::format("{} says \"{}\"", name, text->text);
    };
  throw std::invalid_argument(fmt::format("'{}' cannot be tested", what));
}

// ---- commands

Task<> Expect(Script& script) {
  if (std::string problem = TakeTest(script)(); !problem.empty()) throw Failure(problem);
  co_return;
}

Task<> If(Script& script) {
  const bool isTrue = !script.TakeIf("not");
  if (TakeTest(script)().empty() != isTrue) script.SkipBlock();
  co_return;
}
Task<> End(Script& script) {
  if (script.EndBlock()) co_await NextFrame();
}
Task<> Part(Script& script) {
  script.Take();
  script.SkipBlock();
  co_return;
}
Task<> Do(Script& script) {
  script.Take();
  script.DoPart();
  co_return;
}

Task<> Wait(Script& script) {
  if (script.Words() == 1) {
    co_await UnscaledSeconds(script.TakeSeconds());
    co_return;
  }
  Test test = script.TakeIf("still") ? IsStill(script.Take()) : TakeTest(script);
  co_await WaitFor(std::move(test), script.TakeIf("for") ? script.TakeSeconds() : PATIENCE);
}

Task<> Tap(Script& script) {
  const Place place = TakePlace(script);
  const double hold = script.TakeIf("for") ? script.TakeSeconds() : 2. / 60;
  const glm::vec2 at = co_await place.Reach();
  co_await Touch(Pointer::Press, 0, at);
  co_await UnscaledSeconds(hold);
  co_await Touch(Pointer::Release, 0, at);
  co_await NextFrame();
}

Task<> Drag(Script& script) {
  const Place start = TakePlace(script);
  if (!script.TakeIf("to")) throw std::invalid_argument("where to?");
  const Place end = TakePlace(script);
  const double seconds = script.TakeIf("for") ? script.TakeSeconds() : .3;
  const bool isHeld = script.TakeIf("hold");
  const glm::vec2 from = co_await start.Reach(), to = FindNow(end);
  const int frames = std::max(2, static_cast<int>(seconds * 60));
  co_await Touch(Pointer::Press, 0, from);
  for (int i = 1; i <= frames; ++i) {
    co_await NextFrame();
    co_await Touch(Pointer::Move, 0, from + (to - from) * (static_cast<float>(i) / static_cast<float>(frames)));
  }
  co_await NextFrame();
  if (!isHeld) co_await Touch(Pointer::Release, 0, to);
  co_await NextFrame();
}

Task<> Finger(Script& script, void (*call)(int, glm::vec2)) {
  const int finger = static_cast<int>(script.TakeNumber());
  if (finger < 0 || finger >= Pointer::FINGERS) throw Failure("there is no such finger");
  co_await Touch(call, finger, FindNow(TakePlace(script)));
  co_await NextFrame();
}
Task<> Press(Script& script) { return Finger(script, Pointer::Press); }
Task<> Move(Script& script) { return Finger(script, Pointer::Move); }
Task<> Release(Script& script) { return Finger(script, Pointer::Release); }

Task<> Type(Script& script) {
  const Place place = TakePlace(script);
  const std::string text = script.Take();
  const glm::vec2 at = co_await place.Reach();
  co_await Touch(Pointer::Press, 0, at);
  co_await Touch(Pointer::Release, 0, at);
  co_await NextFrame();
  const InputField* field = InputField::Focused();
  if (!field) throw Failure("nobody can write there");
  InputField::Press(EEditKey::End);
  for (std::size_t letters = field->text.size(); letters > 0; --letters) InputField::Press(EEditKey::Backspace);
  InputField::Type(text);
  InputField::Press(EEditKey::Enter);
  co_await NextFrame();
}

Task<> TakePicture(Script& script, const std::function<std::string(const std::string& name)>& take) {
  const std::string name = script.Take();
  std::string problem;
  co_await script.Between([&] { problem = take(name); });
  if (!problem.empty()) throw Failure(problem);
}
Task<> Shot(Script& script) { return TakePicture(script, script.GetHost().shoot); }
Task<> Match(Script& script) { return TakePicture(script, script.GetHost().match); }

Task<> Rows(Script& script) {
  const std::string address = script.Take();
  const double count = script.TakeNumber();
  const Object* object = Scene::Find(address);
  RecycleList* list = object ? object->Get<RecycleList>() : nullptr;
  if (!list) throw Failure(address + " is no RecycleList");
  list->Show(static_cast<std::size_t>(count), [](Object& row, int line) {
    if (Text* text = row.GetBelow<Text>()) text->SetText(fmt::format("{}", line + 1));
  });
  co_await NextFrame();
}

Task<> Size(Script& script) {
  const double width = script.TakeNumber(), height = script.TakeNumber();
  if (std::min(width, height) < 64 || std::max(width, height) > 8192) throw Failure("no phone has this size");
  Screen::SetWindow({static_cast<float>(width), static_cast<float>(height)});
  co_await NextFrame();
}

Task<> Kill(Script& script) {
  if (std::string rest = Complaints::Rest(); !rest.empty()) throw Failure("not expected in the log: " + rest);
  script.GetHost().kill(script.Line() + 1);
  co_await NextFrame();  // for this game there is none
}
Task<> Measure(Script& script) {
  co_await script.Between([&] { script.GetHost().measure(); });
}
Task<> More(Script&) {
  const std::string part = Engine::NextPart();
  if (part.empty()) throw Failure("all parts of the pack are here");
  if (std::string problem = Engine::AddContent(part); !problem.empty()) throw Failure(problem);
  co_return;
}
Task<> Say(Script& script) {
  std::string line;
  while (script.Words() > 0) {
    const std::string word = script.Take();
    const bool isValue = FindWord(&ScriptTopic::values, word);
    line += (line.empty() ? "" : " ") + word + (isValue ? " " + TakeValue(script, word)() : "");
  }
  fmt::print("{}\n", line);
  std::fflush(stdout);  // a kill would lose it
  co_return;
}

// ---- the calendar

double Now() {
  if (TimeHelper::GetTimeStamp() <= 0) TimeHelper::Init();  // in front of a script
  return TimeHelper::GetTimeStamp();
}
void SetClock(double time) {
  Device::SetTime(time);
  TimeHelper::Init();
}

// It is the same time of a later day.
Task<> Days(Script& script) {
  const double days = script.TakeNumber();
  SetClock(Now() + days * TimeHelper::DAY);
  co_await NextFrame();
}

// Time goes on to the next such moment. In front of a script it is when the player first comes.
Task<> Clock(Script& script) {
  constexpr std::string_view WEEK[] = {"Sunday", "Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday"};
  using std::chrono::days;
  std::string word = script.Take();
  const auto found = std::find(std::begin(WEEK), std::end(WEEK), word);
  const bool isAnyDay = found == std::end(WEEK);
  if (!isAnyDay) word = script.Take();
  int hour = -1, minute = -1, second = 0;
  const std::vector<std::string> parts = SplitText(word, ':');
  if (parts.size() < 2 || parts.size() > 3 || !ParseInt(parts[0], hour) || !ParseInt(parts[1], minute) ||
      (parts.size() == 3 && !ParseInt(parts[2], second)) || hour < 0 || hour > 23 || minute < 0 || minute > 59)
    throw std::invalid_argument(fmt::format("'{}' is no time of a day", word));
  const DateTime now = TimeHelper::GetDateTime(static_cast<std::int64_t>(Now()));
  DateTime next = std::chrono::floor<days>(now) + std::chrono::hours(hour) + std::chrono::minutes(minute) +
                  std::chrono::seconds(second);
  const auto isRight = [&] {
    const std::chrono::weekday day(std::chrono::floor<days>(next));
    return next > now && (isAnyDay || day.c_encoding() == static_cast<unsigned>(found - std::begin(WEEK)));
  };
  while (!isRight()) next += days(1);
  SetClock(Now() + static_cast<double>((next - now).count()));
  co_await NextFrame();
}

constexpr ScriptCommand COMMANDS[] = {
    {"again", "again", End},
    {"clock", "clock [Monday] 20:00", Clock},
    {"days", "days NUMBER", Days},
    {"do", "do PART", Do},
    {"drag", "drag PLACE to PLACE [for 0.5s] [hold]", Drag},
    {"end", "end", End},
    {"expect",
     "expect seen|gone|free OBJECT, expect text OBJECT is|has \"...\", expect value NAME is|has|<|>|<=|>= X, expect "
     "log "
     "\"...\"",
     Expect},
    {"if", "if [not] with what expect takes, then lines, then end", If, EBlock::Once},
    {"kill", "kill", Kill},
    {"match", "match NAME", Match},
    {"measure", "measure", Measure},
    {"more", "more", More},
    {"move", "move FINGER PLACE", Move},
    {"part", "part NAME, then lines, then end", Part, EBlock::Part},
    {"press", "press FINGER PLACE", Press},
    {"release", "release FINGER PLACE", Release},
    {"rows", "rows LIST 1000", Rows},
    {"say", "say WORDS", Say},
    {"shot", "shot NAME", Shot},
    {"size", "size 720 1600", Size},
    {"tap", "tap PLACE [for 1s]", Tap},
    {"type", "type OBJECT \"text\"", Type},
    {"wait", "wait 2s, wait 30, wait still OBJECT, or wait with what expect takes [for 10s]", Wait},
    {"while", "while [not] with what expect takes, then lines, then end", If, EBlock::Repeat},
};

constexpr ScriptPlace PLACES[] = {{"at", 2, [](std::span<const double> numbers, glm::vec2& screen) {
                                     screen = {static_cast<float>(numbers[0]), static_cast<float>(numbers[1])};
                                     return std::string{};
                                   }}};
}  // namespace

constexpr ScriptValue VALUES[] = {
    {"missing", [] { return fmt::format("{}", std::popcount(Engine::BuildDrawList().Pictures() & ComingPages())); }},
};
ScriptTopic BasicTopic() { return {.commands = COMMANDS, .values = VALUES, .places = PLACES}; }
