#include "tests/support/RankingServer.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <sstream>

RankingServer::RankingServer() {
  int input[2], output[2];
  if (pipe2(input, O_CLOEXEC) || pipe2(output, O_CLOEXEC)) std::abort();
  posix_spawn_file_actions_t actions;
  posix_spawn_file_actions_init(&actions);
  posix_spawn_file_actions_adddup2(&actions, input[0], STDIN_FILENO);
  posix_spawn_file_actions_adddup2(&actions, output[1], STDOUT_FILENO);
  char program[] = "tools/ranking/server";
  char* arguments[] = {program, nullptr};
  EXPECT_EQ(posix_spawn(&_process, program, &actions, nullptr, arguments, environ), 0) << program;
  posix_spawn_file_actions_destroy(&actions);
  close(input[0]);
  close(output[1]);
  _input = fdopen(input[1], "w");
  _output = fdopen(output[0], "r");
  std::istringstream(ReadLine()) >> url >> authority >> stranger;
}

RankingServer::~RankingServer() {
  std::fclose(_input);
  std::fclose(_output);
  if (_process) waitpid(_process, nullptr, 0);
}

std::string RankingServer::Say(const std::string& command) {
  std::fprintf(_input, "%s\n", command.c_str());
  std::fflush(_input);
  return ReadLine();
}

std::string RankingServer::ReadLine() {
  std::string line;
  for (int letter; (letter = std::fgetc(_output)) != EOF && letter != '\n';) line += static_cast<char>(letter);
  return line;
}
