#pragma once
#include <cstdint>
#include <glm/vec2.hpp>
#include <string>

// What the command line asks for.
struct Options {
  std::string pack;  // the assets; beside the program
  std::string data;  // saved values; the system's place for them
  std::string script, stats;
  std::string shots = "shots";
  std::string updates;    // the address of a catalogue of newer content; see UpdateAA
  std::string ranking;    // the address of the leaderboard service, and a file with the certificate that vouches
  std::string authority;  // for it, if it is one of our own
  std::string scene;      // starts with this template instead of the game
  std::string clock = "0.pool.ntp.org,1.pool.ntp.org,2.pool.ntp.org,3.pool.ntp.org,time.cloudflare.com";
  std::uint64_t seed = 0;  // 0: another one each time
  glm::ivec2 pixels{720, 1280};
  bool offscreen = false, check = false, renew = false, tester = false;
  int scriptLine = 0;     // goes on there: after a kill
  double scriptTime = 0;  // begins at this time
};

constexpr const char* USAGE = R"(hearthwall [options]
  --data DIR         keeps saved values there; a script without it plays a new player's game
  --updates URL      looks there for newer tables and maps: https://... or file:///...
  --ranking URL      compares the player there with all others: https://.../, see docs/ranking.md
  --authority FILE   believes in the certificates for that address which this one vouches for
  --clock LIST       asks these for the time if no script plays: pages, https://..., and SNTP servers; "" asks nobody
  --seed N           the same seed and the same deeds give the same game
  --size WxH         the window's size in pixels
  --offscreen        without a window, as fast as the machine allows
  --script FILE      plays by a script, see docs/play-scripts.md
  --shots DIR        puts the script's pictures there; shots/ if left out
  --renew            keeps the pictures that the script compares with
  --stats FILE       measures every frame and writes the figures as JSON
  --scene NAME       shows one template instead of the game
  --tester           writes what the services decide; F1 shows a panel with all of it
  --check            reads all templates, tells what is wrong with them and ends
)";

// Empty on success, otherwise what is wrong.
std::string ReadOptions(int count, char** arguments, Options& options);
