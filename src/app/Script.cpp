#include "app/Script.h"

#include <fstream>

#include "engine/Log.h"

namespace {
// Words are separated by blanks; "several words" count as one; # starts a note.
Script::Words Split(const std::string& line) {
  Script::Words words;
  std::string word;
  bool inWord = false, quoted = false;
  for (char c : line) {
    if (c == '"') {
      quoted = !quoted;
      inWord = true;
    } else if (!quoted && c == '#' && !inWord) {
      break;
    } else if (!quoted && (c == ' ' || c == '\t' || c == '\r')) {
      if (inWord) words.push_back(std::exchange(word, {}));
      inWord = false;
    } else {
      word += c;
      inWord = true;
    }
  }
  if (inWord) words.push_back(word);
  return words;
}

const ScriptCommand* FindCommand(std::string_view name) {
  for (const ScriptCommand& command : BasicCommands())
    if (command.name == name) return &command;
  return nullptr;
}
}  // namespace

std::string Script::Load(const std::string& path) {
  std::ifstream file(path);
  if (!file) return fmt::format("cannot read {}", path);
  _path = path;
  std::string line;
  for (int number = 1; std::getline(file, line); ++number) {
    Words words = Split(line);
    if (words.empty()) continue;
    if (!FindCommand(words[0])) return fmt::format("{}:{}: there is no command '{}'", path, number, words[0]);
    _commands.push_back({number, std::move(words)});
  }
  return {};
}

void Script::Start(Host host, int firstLine) {
  _host = std::move(host);
  ::Start(_life, Run(firstLine));
}

Task<> Script::Run(int firstLine) {
  for (const Command& command : _commands) {
    if (command.line < firstLine) continue;
    _line = command.line;
    const ScriptCommand* found = FindCommand(command.words[0]);
    try {
      co_await found->run(*this, Words(command.words.begin() + 1, command.words.end()));
    } catch (const Failure& failure) {
      _problem = fmt::format("{}:{}: {}", _path, command.line, failure.what());
    } catch (const std::exception&) {
      _problem = fmt::format("{}:{}: use it like this: {}", _path, command.line, found->usage);
    }
    if (!_problem.empty()) break;
  }
  _isOver = true;
}
