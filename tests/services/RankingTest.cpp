#include <gtest/gtest.h>
#include <unistd.h>

#include "engine/Json.h"
#include "services/ranking/KVRaninSDK.h"
#include "tests/support/ExpectLog.h"
#include "tests/support/Game.h"
#include "tests/support/RankingServer.h"

namespace {
using namespace Korvo;

class Ranking : public testing::Test {
 protected:
  struct Answer {
    bool isSuccess;
    int code;
    std::string message;
    KVRaninSDK::Rows list;
    std::string ranking;
  };
  void Fetch(const std::string& ranking, const std::string& geo = {}, int start = 0) {
    sdk.FetchRanking(ranking, geo, start, 100,
                     [=, this](bool isSuccess, int code, const std::string& message, auto list) {
                       answers.push_back({isSuccess, code, message, std::move(list), ranking});
                     });
  }
  void Commit(const std::string& user, const std::string& ranking, const std::vector<std::int32_t>& scores,
              const std::string& text = {}) {
    sdk.CommitRankingScore(user, ranking, scores, text, true,
                           [this](bool isSuccess, int code, const std::string& message) {
                             answers.push_back({isSuccess, code, message});
                           });
  }
  void Wait(std::size_t count = 1) {
    for (int i = 0; i < 10'000 && answers.size() < count; ++i) {
      game.Run(1 / 60.f);
      usleep(1000);
    }
  }
  // The only answer so far, which is then forgotten.
  Answer Only() {
    EXPECT_EQ(answers.size(), 1u);
    Answer only = answers.empty() ? Answer{} : answers.front();
    answers.clear();
    return only;
  }

  Game game;
  Life host;
  KVRaninSDK& sdk = KVRaninSDK::Instance();
  std::vector<Answer> answers;
};

TEST_F(Ranking, SaysAtOnceWhatIsMissing) {
  sdk.setMonBehaviour(host);
  Fetch("");
  EXPECT_EQ(Only().code, 201);
  sdk.Init("game", "", "");
  Fetch("");
  EXPECT_EQ(Only().code, 203);
  Fetch("", "DE");
  EXPECT_EQ(Only().message, "ranking_id不能为空");
  Commit("", "r", {});
  EXPECT_EQ(Only().code, 203) << "an upload goes to the player's own region";
  sdk.Init("game", "", "DE");
  Commit("", "", {});
  EXPECT_EQ(Only().code, 204);
  Commit("", "r", {});
  EXPECT_EQ(Only().code, 205);
  Commit("me", "r", {});
  EXPECT_EQ(Only().code, 206);
}

TEST_F(Ranking, WithoutAServiceNobodyIsReached) {
  sdk.Init("game", "me", "DE");
  Fetch("r");
  game.Run(1);
  EXPECT_TRUE(answers.empty()) << "without a host nobody is told";
  sdk.setMonBehaviour(host);
  Fetch("r");
  EXPECT_TRUE(answers.empty()) << "not before the next frame";
  game.Run(1);
  EXPECT_EQ(Only().code, 4000);

  sdk.CommitRankingScore("me", "r", {1}, "", true, {});  // who does not want to know need not
  Commit("me", "r", {1});
  host.End();
  game.Run(1);
  EXPECT_TRUE(answers.empty()) << "the host is gone";
}

TEST_F(Ranking, WhoFailsOverAnAnswerIsNotToldAgain) {
  sdk.Init("game", "me", "DE");
  sdk.setMonBehaviour(host);
  int calls = 0;
  ExpectLog("the window broke");
  sdk.FetchRanking("r", "", 0, 100, [&](auto&&...) {
    ++calls;
    throw std::runtime_error("the window broke");
  });
  Fetch("r");
  game.Run(1);
  EXPECT_EQ(calls, 1);
  EXPECT_EQ(Only().code, 4000) << "and the next one hears his";
}

// ---- with the service of tools/ranking

// What it says of a request.
struct Received {
  std::string path, bundle_id, ranking_id, user_id, user_geo, extends_info, refused;
  std::vector<std::int64_t> score;
  bool is_overwrite = false;
  int start = -1, end = -1;
  FIELDS(path, bundle_id, ranking_id, user_id, user_geo, extends_info, refused, score, is_overwrite, start, end)
};

class RankingOnline : public Ranking {
 protected:
  RankingOnline() {
    sdk.Connect(server.url, server.authority);
    sdk.Init("toy.box", "me", "DE");
    sdk.setMonBehaviour(host);
    Say("players 3");
  }
  void Say(const std::string& command) { EXPECT_EQ(server.Say(command), "ok") << command; }
  std::vector<Received> Heard() {
    const auto all = FromJson<std::vector<Received>>(server.Say("received"));
    EXPECT_TRUE(all);
    return all.value_or(std::vector<Received>{});
  }
  RankingServer server;
};

TEST_F(RankingOnline, ScoresArriveAndComeBack) {
  const std::string text = "Zoë\n\"界\"" + std::string(2000, '!');  // long enough to be compressed
  Commit("", "solo", {90'000, 3, -1}, text);
  Wait();
  const Answer sent = Only();
  EXPECT_TRUE(sent.isSuccess);
  EXPECT_EQ(sent.code, 2001);
  EXPECT_EQ(sent.message, "http sucess");
  Fetch("solo", "", -5);
  Wait();
  const Answer found = Only();
  EXPECT_EQ(found.code, 200);
  EXPECT_EQ(found.message, "FetchRanking sucess");
  ASSERT_TRUE(found.list && found.list->size() == 4);
  EXPECT_EQ(found.list->front().user_id, "me");
  EXPECT_EQ(found.list->front().scores, (std::vector<std::int32_t>{90'000, 3, -1}));
  EXPECT_EQ(found.list->front().extends_info, text);

  const std::vector<Received> heard = Heard();
  ASSERT_EQ(heard.size(), 2u);
  const Received &commit = heard[0], &fetch = heard[1];
  EXPECT_TRUE(commit.path.ends_with("/v1/r/commit")) << commit.path;
  EXPECT_EQ(commit.bundle_id + " " + commit.ranking_id + " " + commit.user_id + " " + commit.user_geo,
            "toy.box solo me DE");
  EXPECT_EQ(commit.score, (std::vector<std::int64_t>{90'000, 3, 4'294'967'295}));
  EXPECT_TRUE(commit.is_overwrite);
  EXPECT_TRUE(fetch.path.ends_with("/v1/r/fetch")) << fetch.path;
  EXPECT_EQ(fetch.end, 100);
  EXPECT_EQ(commit.refused + fetch.refused, "");
}

TEST_F(RankingOnline, ARegionMayHaveItsOwnService) {
  sdk.Connect("https://localhost:1/", server.authority, server.url);
  sdk.isInLan = true;
  Commit("", "solo", {7, 2}, "hello");
  Wait();
  EXPECT_EQ(Only().code, 2001);
  Fetch("solo", "", 0);
  Wait();
  const Answer found = Only();
  ASSERT_TRUE(found.list && found.list->size() == 4);
  const auto own = std::ranges::find(*found.list, "me", &KVRankingInfo::user_id);
  ASSERT_NE(own, found.list->end());
  EXPECT_EQ(own->toString(), "RankingInfo{user_id='me', scores=[7, 2], extends_info='hello'}");
}

TEST_F(RankingOnline, EveryBadAnswerEndsAsItShould) {
  const struct {
    std::string fault;
    int code;
    bool isSuccess = false;
  } CASES[] = {{"status 404", 404},     {"status 500", 500},   {"status 302", 302},   {"late 2", 4000},
               {"dropped", 4000},       {"half", 4000},        {"noise 1000", 204},   {"cut", 204},
               {"empty", 2001, true},   {"twice", 200, true},  {"packed", 200, true}, {"babble", 200, true},
               {"unpacked", 200, true}, {"unknown", 200, true}};
  for (const auto& [fault, code, isSuccess] : CASES) {
    SCOPED_TRACE(fault);
    sdk.patience = fault.starts_with("late") ? 1 : 8;
    Say("fetch " + fault);
    Fetch("solo");
    Wait();
    game.Run(1);
    const Answer answer = Only();
    EXPECT_EQ(answer.code, code) << answer.message;
    EXPECT_EQ(answer.isSuccess, isSuccess);
    EXPECT_EQ(answer.list.has_value(), code == 200);
    if (answer.list) EXPECT_EQ(answer.list->size(), 3u);
  }
  for (const Received& request : Heard()) EXPECT_TRUE(request.path.ends_with("/v1/r/fetch")) << request.path;

  Say("commit status 403");
  Commit("", "solo", {1});
  Wait();
  EXPECT_EQ(Only().code, 403);
}

// Markup, control letters, ten thousand letters: to judge them is the game's business.
TEST_F(RankingOnline, WhatOthersWroteIsHandedOnWhole) {
  Say("players 100 odd");
  Fetch("solo");
  Wait();
  const Answer answer = Only();
  ASSERT_TRUE(answer.list && answer.list->size() == 100) << answer.message;
  EXPECT_TRUE(std::any_of(answer.list->begin(), answer.list->end(),
                          [](const KVRankingInfo& row) { return row.extends_info.size() > 10'000; }));
}

TEST_F(RankingOnline, AnswersAreToldAsTheyCome) {
  const auto fetchThree = [&] {
    for (const char* ranking : {"a", "b", "c"}) Fetch(ranking);
    Wait(3);
    return std::exchange(answers, {});
  };
  Say("reversed 3");
  EXPECT_EQ(fetchThree().size(), 3u) << "the first waits for the last";
  Heard();

  for (const char* seconds : {".4", ".2"}) Say(fmt::format("fetch late {}", seconds));
  const std::vector<Answer> told = fetchThree();
  const std::vector<Received> heard = Heard();
  ASSERT_TRUE(told.size() == 3 && heard.size() == 3);
  for (std::size_t i = 0; i < 3; ++i) EXPECT_EQ(told[i].ranking, heard[2 - i].ranking_id) << i;
}

TEST_F(RankingOnline, StrangersAreNotBelieved) {
  std::string byNumber = server.url;
  byNumber.replace(byNumber.find("localhost"), 9, "127.0.0.1");
  for (const auto& [url, authority] : std::initializer_list<std::pair<std::string, std::string>>{
           {server.stranger, server.authority}, {byNumber, server.authority}, {server.url, ""}}) {
    SCOPED_TRACE(url);
    sdk.Connect(url, authority);
    Commit("", "solo", {1});
    Wait();
    EXPECT_EQ(Only().code, 4000);
  }
  EXPECT_TRUE(Heard().empty()) << "nothing was said to them";
}

TEST_F(RankingOnline, WhoeverLeavesWaitsForNobody) {
  Say("fetch late 9");
  Fetch("solo");
  usleep(50'000);
  const auto since = std::chrono::steady_clock::now();
  Tasks::Clear();
  EXPECT_LT(std::chrono::steady_clock::now() - since, std::chrono::seconds(1));
  game.Run(1);
  EXPECT_TRUE(answers.empty());
}
}  // namespace
