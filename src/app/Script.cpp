#include "app/Script.h"

#include <fstream>
#include <sstream>

namespace {
// Words are separated by blanks; "several words" count as one; # begins a note.
std::vector<std::string> Split(std::string_view line) {
  std::vector<std::string> words;
  std::string word;
  bool isWord = false, isQuoted = false;
  for (char c : line) {
    if (c == '"') {
      isQuoted = !isQuoted;
      isWord = true;
    } else if (isQuoted || (c != ' ' && c != '\t' && c != '\r' && (c != '#' || isWord))) {
      word += c;
      isWord = true;
    } else {
      if (isWord) words.push_back(std::exchange(word, {}));
      isWord = false;
      if (c == '#') break;
    }
  }
  if (isWord) words.push_back(word);
  return words;
}
}  // namespace

std::span<const ScriptTopic> ScriptTopics() {
  static const ScriptTopic topics[] = {BasicTopic(), GameTopic(), CrowdTopic(), ToddlerTopic()};
  return topics;
}

std::string Script::Load(const std::string& path) {
  std::ifstream file(path);
  if (!file) return fmt::format("cannot read {}", path);
  std::stringstream text;
  text << file.rdbuf();
  return Read(text.str(), path);
}

std::string Script::Read(std::string_view text, std::string_view file) {
  _file = file;
  std::istringstream lines{std::string(text)};
  std::string line;
  for (int number = 1; std::getline(lines, line); ++number) {
    std::vector<std::string> words = Split(line);
    if (words.empty()) continue;
    const ScriptCommand* what = FindWord(&ScriptTopic::commands, words[0]);
    if (!what) return fmt::format("{}:{}: there is no command '{}'", file, number, words[0]);
    words.erase(words.begin());
    _commands.push_back({number, what, std::move(words)});
  }
  return MatchBlocks(file);
}

std::string Script::MatchBlocks(std::string_view file) {
  std::vector<std::size_t> open;
  for (std::size_t i = 0; i < _commands.size(); ++i) {
    if (_commands[i].what->block != EBlock::None) open.push_back(i);
    if (_commands[i].what->name == "again") {
      const auto loop = std::find_if(open.rbegin(), open.rend(), [this](std::size_t opener) {
        return _commands[opener].what->block == EBlock::Repeat;
      });
      if (loop == open.rend()) return fmt::format("{}:{}: nothing repeats here", file, _commands[i].line);
      _commands[i].partner = *loop;
    }
    if (_commands[i].what->name != "end") continue;
    if (open.empty()) return fmt::format("{}:{}: nothing ends here", file, _commands[i].line);
    _commands[i].partner = open.back();
    _commands[open.back()].partner = i;
    open.pop_back();
  }
  if (!open.empty()) return fmt::format("{}:{}: this has no 'end'", file, _commands[open.back()].line);
  for (Command& command : _commands) {
    if (command.what->name != "do") continue;
    const auto part = std::find_if(_commands.begin(), _commands.end(), [&](const Command& other) {
      return other.what->block == EBlock::Part && other.words == command.words;
    });
    if (part == _commands.end()) return fmt::format("{}:{}: there is no such part", file, command.line);
    command.partner = static_cast<std::size_t>(part - _commands.begin());
  }
  return "";
}

void Script::DoPart() {
  constexpr std::size_t DEEPEST = 20;
  if (_returns.size() == DEEPEST) throw Failure("this part does itself");
  _returns.push_back(_next);
  _next = _commands[_current].partner + 1;
}

bool Script::EndBlock() {
  constexpr int MOST_PASSES = 10000;
  const std::size_t opener = _commands[_current].partner;
  if (_commands[opener].what->block == EBlock::Part) {
    if (_returns.empty()) throw Failure("after a kill in a part nobody knows where to go on");
    _next = _returns.back();
    _returns.pop_back();
    return false;
  }
  if (_commands[opener].what->block != EBlock::Repeat) return false;
  if (++_passes > MOST_PASSES) {
    _line = _commands[opener].line;
    throw Failure("this never comes to an end");
  }
  _next = opener;
  return true;
}

void Script::Start(Host host, int firstLine) {
  _host = std::move(host);
  ::Start(_life, Run(firstLine));
}

// For web pages clang 16 optimises a coroutine so that it no longer catches what another one threw.
[[clang::optnone]] Task<> Script::Run(int firstLine) {
  while (_next < _commands.size() && _commands[_next].line < firstLine) ++_next;
  while (_next < _commands.size()) {
    const Command& command = _commands[_current = _next++];
    _line = command.line;
    _words = command.words;
    try {
      co_await command.what->run(*this);
      if (Words() > 0) throw std::invalid_argument("too many words");
    } catch (const Failure& failure) {
      _problem = fmt::format("{}:{}: {}", _file, _line, failure.what());
    } catch (const std::exception& mistake) {
      _problem = fmt::format("{}:{}: {}; use it like this: {}", _file, _line, mistake.what(), command.what->usage);
    }
    if (!_problem.empty()) break;
  }
  _isOver = true;
}

void Script::BetweenFrames() {
  if (auto work = std::exchange(_between, {})) work();
}
detail::Wait Script::Between(std::function<void()> work) {
  _between = std::move(work);
  return Until([this] { return !_between; });
}

std::string Script::Take() {
  if (_words.empty()) throw std::invalid_argument("too few words");
  std::string word = std::move(_words.front());
  _words.erase(_words.begin());
  return word;
}
bool Script::TakeIf(std::string_view word) {
  if (_words.empty() || _words.front() != word) return false;
  _words.erase(_words.begin());
  return true;
}

double Script::TakeNumber() {
  const std::string word = Take();
  double value = 0;
  if (!ParseDouble(word, value)) throw std::invalid_argument(fmt::format("'{}' is no number", word));
  return value;
}
double Script::TakeSeconds() {
  std::string word = Take();
  const bool isSeconds = word.ends_with('s');
  if (isSeconds) word.pop_back();
  double value = 0;
  if (!ParseDouble(word, value) || value < 0) throw std::invalid_argument(fmt::format("'{}' is no time", word));
  return isSeconds ? value : value / 60;
}
