#pragma once
#include <functional>
#include <glm/vec2.hpp>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

#include "engine/Task.h"

// Plays the game by a short text: one command a line, as docs/play-scripts.md tells. A command that does not come true
// ends the script with file, line and reason.
class Script {
 public:
  using Words = std::vector<std::string>;
  struct Failure : std::runtime_error {
    using std::runtime_error::runtime_error;
  };
  // What the program does for it.
  struct Host {
    std::function<std::string(const std::string& name)> shoot;  // takes a picture; empty on success
    std::function<void(int line)> kill;                         // ends the program at once and starts it anew there
    std::function<void()> measure;                              // statistics start anew
  };

  std::string Load(const std::string& path);  // empty on success
  void Start(Host host, int firstLine);
  bool IsOver() const { return _isOver; }
  const std::string& Problem() const { return _problem; }

  const Host& GetHost() const { return _host; }
  int Line() const { return _line; }

 private:
  struct Command {
    int line;
    Words words;
  };
  Task<> Run(int firstLine);
  std::string _path, _problem;
  std::vector<Command> _commands;
  Host _host;
  Life _life;
  int _line = 0;
  bool _isOver = false;
};

// The commands of one topic stand in a visible table.
struct ScriptCommand {
  std::string_view name, usage;
  Task<> (*run)(Script& script, Script::Words words);  // words: what follows the name
};
std::span<const ScriptCommand> BasicCommands();

// ---- for commands
double ReadSeconds(const std::string& text);  // "0.5s", or frames: "30"
double ReadNumber(const std::string& text);
// "Window/child", "at 360 640" or what the game named; takes its words from the front.
glm::vec2 ReadPlace(Script::Words& words);
class Object;
Object& ReadObject(const std::string& address);  // one that is there, active or not

// A kind of place beside those, such as "cell 5 3", and a value that scripts wait for and expect, such as "coins".
void NamePlace(std::string name, int numbers, std::function<std::optional<glm::vec2>(const std::vector<double>&)> find);
void NameValue(std::string name, std::function<std::string()> read);
