#include <gtest/gtest.h>

#include "services/ranking/KVRaninSDK.h"
#include "tests/support/Game.h"

namespace {
using namespace Korvo;

class Ranking : public testing::Test {
 protected:
  struct Answer {
    bool isSuccess;
    int code;
    std::string message;
    KVRaninSDK::Rows list;
  };
  void Fetch(const std::string& ranking, const std::string& geo = {}) {
    sdk.FetchRanking(ranking, geo, 0, 100, [this](bool isSuccess, int code, const std::string& message, auto list) {
      answers.push_back({isSuccess, code, message, std::move(list)});
    });
  }
  void Commit(const std::string& user, const std::string& ranking, const std::vector<std::int32_t>& scores) {
    sdk.CommitRankingScore(user, ranking, scores, "", true,
                           [this](bool isSuccess, int code, const std::string& message) {
                             answers.push_back({isSuccess, code, message, {}});
                           });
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
  Commit("me", "r", {1});
  host.End();
  game.Run(1);
  EXPECT_TRUE(answers.empty()) << "the host is gone";
}
}  // namespace
