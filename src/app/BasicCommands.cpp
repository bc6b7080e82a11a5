#include <map>

#include "app/Script.h"
#include "engine/Pointer.h"
#include "engine/Screen.h"
#include "engine/Text.h"
#include "engine/Tween.h"

using Words = Script::Words;
using Failure = Script::Failure;

namespace {
struct Place {
  int numbers;
  std::function<std::optional<glm::vec2>(const std::vector<double>&)> find;
};
std::map<std::string, Place> places;
std::map<std::string, std::function<std::string()>> values;

constexpr double PATIENCE = 30;  // seconds a script waits for what it was promised

std::string Take(Words& words) {
  if (words.empty()) throw std::invalid_argument("too few words");
  std::string word = std::move(words.front());
  words.erase(words.begin());
  return word;
}
bool TakeIf(Words& words, std::string_view word) {
  if (words.empty() || words.front() != word) return false;
  words.erase(words.begin());
  return true;
}

std::string ReadValue(const std::string& name) {
  auto found = values.find(name);
  if (found == values.end()) throw Failure("there is no value '" + name + "'");
  return found->second();
}
bool Compare(const std::string& is, const std::string& how, const std::string& wanted) {
  if (how == "is") return is == wanted;
  if (how == "has") return is.find(wanted) != is.npos;
  double a = ReadNumber(is), b = ReadNumber(wanted);
  if (how == "<") return a < b;
  if (how == ">") return a > b;
  if (how == "<=") return a <= b;
  if (how == ">=") return a >= b;
  throw std::invalid_argument("unknown comparison");
}

// What can be expected now or waited for: says why it is not so, or nothing.
std::string Test(Words words) {
  std::string what = Take(words);
  if (what == "value") {
    std::string name = Take(words), how = Take(words), wanted = Take(words), is = ReadValue(name);
    return Compare(is, how, wanted) ? "" : fmt::format("{} is {}, not {} {}", name, is, how, wanted);
  }
  std::string address = Take(words);
  const Object* object = Scene::Find(address);
  bool isSeen = object && object->IsActive();
  if (what == "gone") return isSeen ? address + " is still there" : "";
  if (!isSeen) return object ? address + " is hidden" : "there is no " + address;
  if (what == "window" || what == "seen") return "";
  if (what == "still") return Tween::IsMoving(object, false) ? address + " still moves" : "";
  if (what != "text") throw std::invalid_argument("unknown test");
  const Text* text = object->GetBelow<Text>();
  if (!text) return address + " shows no text";
  std::string how = Take(words), wanted = Take(words);
  return Compare(text->text, how, wanted) ? "" : fmt::format("{} says \"{}\"", address, text->text);
}

Task<> Wait(Script&, Words words) {
  if (words.size() == 1) {
    co_await UnscaledSeconds(ReadSeconds(words[0]));
    co_return;
  }
  double patience = PATIENCE;
  if (words.size() > 2 && words[words.size() - 2] == "for") {
    patience = ReadSeconds(words.back());
    words.resize(words.size() - 2);
  }
  double end = GameTime::UnscaledNow() + patience;
  for (std::string problem = Test(words); !problem.empty(); problem = Test(words)) {
    if (GameTime::UnscaledNow() > end) throw Failure(problem + fmt::format(", after {:g} seconds", patience));
    co_await NextFrame();
  }
}

Task<> Expect(Script&, Words words) {
  if (std::string problem = Test(words); !problem.empty()) throw Failure(problem);
  co_return;
}

Task<> Tap(Script&, Words words) {
  std::string what = words.empty() ? "" : words.front();
  glm::vec2 at = ReadPlace(words);
  if (const Object* object = Scene::Find(what)) {
    const Object* under = Pointer::Under(at);
    if (!under || !(under->IsBelow(object) || object->IsBelow(under)))
      throw Failure(
          fmt::format("{} cannot be tapped: {} lies above it", what, under ? under->Path() : "nothing to tap"));
  }
  double hold = words.empty() ? 2. / 60 : ReadSeconds(words[0]);
  Pointer::Press(0, at);
  co_await UnscaledSeconds(hold);
  Pointer::Release(0, at);
  co_await NextFrame();
}

Task<> Drag(Script&, Words words) {
  glm::vec2 from = ReadPlace(words);
  if (!TakeIf(words, "to")) throw std::invalid_argument("to");
  glm::vec2 to = ReadPlace(words);
  double seconds = TakeIf(words, "for") ? ReadSeconds(Take(words)) : .3;
  bool hold = TakeIf(words, "hold");
  int frames = std::max(2, static_cast<int>(seconds * 60));
  Pointer::Press(0, from);
  for (int i = 1; i <= frames; ++i) {
    co_await NextFrame();
    Pointer::Move(0, from + (to - from) * (static_cast<float>(i) / static_cast<float>(frames)));
  }
  co_await NextFrame();
  if (!hold) Pointer::Release(0, to);
  co_await NextFrame();
}

// press, move and release say finger and place: for several fingers at once.
Task<> Finger(Words words, void (*call)(int, glm::vec2)) {
  int finger = static_cast<int>(ReadNumber(Take(words)));
  if (finger < 0 || finger >= Pointer::FINGERS) throw Failure("there is no such finger");
  call(finger, ReadPlace(words));
  co_await NextFrame();
}
Task<> Press(Script&, Words words) { return Finger(std::move(words), Pointer::Press); }
Task<> Move(Script&, Words words) { return Finger(std::move(words), Pointer::Move); }
Task<> Release(Script&, Words words) { return Finger(std::move(words), Pointer::Release); }

Task<> Shot(Script& script, Words words) {
  co_await EndOfFrame();
  if (std::string problem = script.GetHost().shoot(Take(words)); !problem.empty()) throw Failure(problem);
}

Task<> Size(Script&, Words words) {
  float width = static_cast<float>(ReadNumber(Take(words))), height = static_cast<float>(ReadNumber(Take(words)));
  Screen::SetWindow({width, height});
  co_await NextFrame();
}

Task<> Kill(Script& script, Words) {
  script.GetHost().kill(script.Line() + 1);
  co_return;
}
Task<> Measure(Script& script, Words) {
  script.GetHost().measure();
  co_return;
}
Task<> Say(Script&, Words words) {
  std::string line;
  for (const std::string& word : words)
    line += (line.empty() ? "" : " ") + (values.contains(word) ? word + " " + ReadValue(word) : word);
  fmt::print("{}\n", line);
  co_return;
}

constexpr ScriptCommand COMMANDS[] = {
    {"drag", "drag PLACE to PLACE [for 0.5s] [hold]", Drag},
    {"expect", "expect seen|gone|still OBJECT, expect text OBJECT is|has \"...\", expect value NAME is|has|<|>|<=|>= X",
     Expect},
    {"kill", "kill", Kill},
    {"measure", "measure", Measure},
    {"move", "move FINGER PLACE", Move},
    {"press", "press FINGER PLACE", Press},
    {"release", "release FINGER PLACE", Release},
    {"say", "say WORDS", Say},
    {"shot", "shot NAME", Shot},
    {"size", "size 720 1600", Size},
    {"tap", "tap PLACE [1s]", Tap},
    {"wait", "wait 2s, wait 30, or wait with what expect takes [for 10s]", Wait},
};
}  // namespace

std::span<const ScriptCommand> BasicCommands() { return COMMANDS; }

double ReadNumber(const std::string& text) {
  double value = 0;
  if (!ParseDouble(text, value)) throw std::invalid_argument("no number");
  return value;
}
double ReadSeconds(const std::string& text) {
  return text.ends_with('s') ? ReadNumber(text.substr(0, text.size() - 1)) : ReadNumber(text) / 60;
}

Object& ReadObject(const std::string& address) {
  Object* object = Scene::Find(address);
  if (!object) throw Failure("there is no " + address);
  return *object;
}

glm::vec2 ReadPlace(Words& words) {
  std::string word = Take(words);
  if (word == "at") {
    float x = static_cast<float>(ReadNumber(Take(words)));
    return {x, static_cast<float>(ReadNumber(Take(words)))};
  }
  if (auto named = places.find(word); named != places.end()) {
    std::vector<double> numbers;
    for (int i = 0; i < named->second.numbers; ++i) numbers.push_back(ReadNumber(Take(words)));
    if (auto at = named->second.find(numbers)) return *at;
    throw Failure("there is no such " + word);
  }
  const Object& object = ReadObject(word);
  if (!object.IsActive()) throw Failure(word + " is hidden");
  if (auto at = Pointer::PlaceOf(object)) return *at;
  throw Failure(word + " is not on the screen");
}

void NamePlace(std::string name, int numbers,
               std::function<std::optional<glm::vec2>(const std::vector<double>&)> find) {
  places[std::move(name)] = {numbers, std::move(find)};
}
void NameValue(std::string name, std::function<std::string()> read) { values[std::move(name)] = std::move(read); }
