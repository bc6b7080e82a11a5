#pragma once
// The room app/: the program: command line, main loop, and scripts that play.

#include <functional>
#include <glm/vec2.hpp>
#include <span>
#include <stdexcept>
#include <string>
#include <vector>

#include "engine/Task.h"

struct ScriptCommand;

// Plays the game by a short text with one command a line, as docs/play-scripts.md tells. The first one that does not
// come true ends the script.
class Script {
 public:
  // Why a command did not come true. Any other exception means that it was written wrongly.
  struct Failure : std::runtime_error {
    using std::runtime_error::runtime_error;
  };
  // What the program does for it.
  struct Host {
    std::function<std::string(const std::string& name)> shoot;  // takes a picture; empty on success
    std::function<std::string(const std::string& name)> match;  // and compares it with the one that was kept
    std::function<void(int line)> kill;                         // ends the program at once and starts it anew there
    std::function<void()> measure;                              // statistics start anew
  };

  std::string Load(const std::string& path);                       // empty on success
  std::string Read(std::string_view text, std::string_view file);  // the same; messages name that file
  void Start(Host host, int firstLine = 0);
  bool IsOver() const { return _isOver; }
  const std::string& Problem() const { return _problem; }  // with file and line

  // After every frame: pictures and the like are no part of what a frame costs.
  void BetweenFrames();

  // ---- for commands
  const Host& GetHost() const { return _host; }
  int Line() const { return _line; }
  detail::Wait Between(std::function<void()> work);  // until that was done between two frames

  // The words after the command, from the front. All of them must be taken.
  std::size_t Words() const { return _words.size(); }
  std::string Take();
  bool TakeIf(std::string_view word);
  double TakeNumber();
  double TakeSeconds();  // "0.5s", or frames: "30"

  // Lines from one that opens a block to its `end`.
  void SkipBlock() { _next = _commands[_current].partner + 1; }
  bool EndBlock();  // true if lines are run again
  void DoPart();    // and then what follows here

 private:
  struct Command {
    int line;
    const ScriptCommand* what;
    std::vector<std::string> words;
    std::size_t partner = 0;  // the other end of a block; of `again` and `do` its beginning
  };
  std::string MatchBlocks(std::string_view file);
  Task<> Run(int firstLine);

  std::string _file, _problem;
  std::vector<Command> _commands;
  std::vector<std::string> _words;
  std::function<void()> _between;
  Host _host;
  std::size_t _current = 0, _next = 0;  // commands
  std::vector<std::size_t> _returns;    // where the parts that are done go on
  int _passes = 0;                      // of all blocks that repeat
  int _line = 0;
  bool _isOver = false;
  Life _life;
};

// ---- what scripts know, in visible tables by topic
enum class EBlock { None, Once, Repeat, Part };  // what a command opens
struct ScriptCommand {
  std::string_view name, usage;
  Task<> (*run)(Script& script);
  EBlock block = EBlock::None;
};
struct ScriptValue {  // "expect value coins > 20", or with a number behind it: "expect value owned 2 > 20"
  std::string_view name;
  std::string (*read)();
  std::string (*readOf)(int number) = nullptr;
};
struct ScriptPlace {  // "tap cell 3 5": a word and so many numbers; answers why there is no such place, or nothing
  std::string_view name;
  int numbers;
  std::string (*find)(std::span<const double> numbers, glm::vec2& screen);
};
struct ScriptTopic {
  std::span<const ScriptCommand> commands;
  std::span<const ScriptValue> values;
  std::span<const ScriptPlace> places;
};
ScriptTopic BasicTopic();    // BasicCommands.cpp
ScriptTopic GameTopic();     // GameCommands.cpp
ScriptTopic CrowdTopic();    // Crowd.cpp
ScriptTopic ToddlerTopic();  // Toddler.cpp
std::span<const ScriptTopic> ScriptTopics();

// The one of that name in all topics, or nullptr.
template <class T>
const T* FindWord(std::span<const T> ScriptTopic::*kind, std::string_view name) {
  for (const ScriptTopic& topic : ScriptTopics())
    for (const T& word : topic.*kind)
      if (word.name == name) return &word;
  return nullptr;
}
