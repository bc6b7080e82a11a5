#include "tests/support/RankingServer.h"

#include <gtest/gtest.h>

// What it answers to games is tested by RankingServerTest.py.
TEST(RankingServerTest, DoesAsItIsTold) {
  RankingServer server;
  EXPECT_TRUE(server.url.starts_with("https://localhost:")) << server.url;
  EXPECT_NE(server.url, server.stranger);
  EXPECT_EQ(server.Say("fetch late 9"), "ok");
  EXPECT_EQ(server.Say("received"), "[]");
}
