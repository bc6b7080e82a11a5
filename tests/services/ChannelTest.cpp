/*
 * Plays the device's side of the channel: texts made of a code, a comma and a payload go in
 * through PlatformCallBack, and listeners write what they hear into one string that the tests
 * compare. The first half covers plain listeners, messages before Init and the queue behind
 * Request. The second half holds back the answers to video ads, so that a test can give them late,
 * twice or never.
 */
#include <gtest/gtest.h>

#include "services/actions/KorvoSDK.h"
#include "services/native/KVUCallback.h"
#include "services/native/StandIn.h"
#include "tests/support/ExpectLog.h"
#include "tests/support/Game.h"

namespace {
using Korvo::KorvoSDK;
using Korvo::KVUCallback;

constexpr int CODE = 700, OTHER = 701;

class Channel : public testing::Test {
 protected:
  // Writes down what a listener hears, behind its name.
  Korvo::KVCallbackHandle Note(const std::string& name) {
    return [this, name](const std::string& payload) { heard += name + payload + " "; };
  }
  // Takes what was heard and empties it, so each check sees its own message only. This works
  // because listeners are called before PlatformCallBack returns.
  std::string Hear(const std::string& msg) {
    KorvoSDK::PlatformCallBack(msg);
    return std::exchange(heard, {});
  }
  static KVUCallback& Listeners() { return KVUCallback::Instance(); }

  Game game;
  std::string heard;
};

TEST_F(Channel, CarriesACodeAndTheRest) {
  KorvoSDK::Init({});
  Listeners().AddListener(CODE, Note("a:"));
  EXPECT_EQ(Hear("700,"), "a: ");
  // Only the first comma separates; later ones belong to the payload.
  EXPECT_EQ(Hear("700,1,2,"), "a:1,2, ");
  EXPECT_EQ(Hear("701,x"), "");
  for (const char* broken : {"700", "", "seven,1", ",1"}) {
    ExpectLog("without a code");
    EXPECT_EQ(Hear(broken), "") << broken;
  }
}

TEST_F(Channel, KeepsWhatIsSaidTooEarly) {
  Life life;
  // This one hears each code at once, even before Init, while a listener for a single code has to
  // wait for it.
  KorvoSDK::CallBack().Add(life, [this](int code, const std::string&) { heard += code == CODE ? "all " : ""; });
  Listeners().AddListener(CODE, Note("a:"));
  EXPECT_EQ(Hear("700,1"), "all ");
  KorvoSDK::Init({});
  EXPECT_EQ(heard, "a:1 ");
}

TEST_F(Channel, ListenersComeAndGoWhileTheyAreCalled) {
  KorvoSDK::Init({});
  // Removing the code's listeners in the middle of a call does not stop the round: b still hears
  // this message, and the new listener starts with the next one.
  Listeners().AddListener(CODE, [this](const std::string&) {
    heard += "once ";
    Listeners().RemoveListener(CODE);
    Listeners().AddListener(CODE, Note("next:"));
  });
  Listeners().AddListener(CODE, Note("b:"));
  EXPECT_EQ(Hear("700,1"), "once b:1 ");
  EXPECT_EQ(Hear("700,2"), "next:2 ");

  // Without a removal before it, a listener added during the call still hears the message under
  // way.
  Listeners().AddListener(OTHER, [this](const std::string&) { Listeners().AddListener(OTHER, Note("late:")); });
  EXPECT_EQ(Hear("701,1"), "late:1 ");
  // Takes the place of the listeners that were there, so neither the adding one nor "late:" speaks
  // again.
  Listeners().AddOneListener(OTHER, Note("only:"));
  EXPECT_EQ(Hear("701,1"), "only:1 ");
}

TEST_F(Channel, EachHearsTheAnswerToHisOwnQuestion) {
  KorvoSDK::Init({});
  std::string sent;
  Korvo::StandIn::Instance().heard = [&](int code, const std::string& msg) { sent += code == CODE ? msg : ""; };
  const auto ask = [this](const std::string& what) { Listeners().Request(CODE, what, Note(what + ":")); };
  // One question per code is on its way at a time. The d asked from inside the first answer queues
  // behind b and c, which were asked before that answer came.
  Listeners().Request(CODE, "a", [&](const std::string& payload) {
    heard += "a:" + payload + " ";
    ask("d");
  });
  ask("b");
  ask("c");
  EXPECT_EQ(sent, "a");
  EXPECT_EQ(Hear("700,1"), "a:1 ");
  // Longer than a question may block the others. b is given an empty answer, and c is sent in its
  // place.
  game.Run(61);
  EXPECT_EQ(std::exchange(heard, {}), "b: ") << "nobody answers him, and others wait";
  EXPECT_EQ(sent, "abc");
  EXPECT_EQ(Hear("700,3"), "c:3 ");
  EXPECT_EQ(Hear("700,4"), "d:4 ");
  EXPECT_EQ(Hear("700,4"), "") << "said twice";
  ask("e");
  // Nobody waits behind e, so even 200 seconds do not end the question.
  game.Run(200);  // he thinks about it
  EXPECT_EQ(Hear("700,5"), "e:5 ");
}

// ---- ads, whose answers come late, twice or not at all

class Ads : public Channel {
 protected:
  Ads() {
    KorvoSDK::Init({});
    // Keeps the answers instead of giving them; ads[0] belongs to the first video shown, ads[1] to
    // the second.
    Korvo::StandIn::Instance().showVideo = [this](const std::string&, auto answer) {
      ads.push_back(std::move(answer));
    };
  }
  void Ask(const std::string& who) {
    KorvoSDK::AdVideoShow("video", [this, who](bool isSeen) { heard += who + (isSeen ? "+ " : "- "); });
    game.Run(Game::AD_COMES);
  }
  // The default is just long enough for an answer already given to reach the one who asked.
  std::string Run(float seconds = .05f) {
    game.Run(seconds);
    return std::exchange(heard, {});
  }
  std::vector<std::function<void(bool)>> ads;
};

TEST_F(Ads, AnswerOnceHoweverOftenTheDeviceDoes) {
  Ask("a");
  EXPECT_EQ(Run(60), "");
  ads[0](true);
  EXPECT_EQ(heard, "") << "not from within";
  ads[0](true);
  EXPECT_EQ(Run(), "a+ ");
  Ask("b");
  // The first ad speaks up again while b waits. An answer is not matched to its ad, so it counts
  // for b, and b's own answer then finds nobody.
  ads[0](true);
  EXPECT_EQ(Run(), "b+ ") << "b was shown";
  ads[1](true);
  EXPECT_EQ(Run(), "");
}

TEST_F(Ads, OneAtATimeUntilItIsClearThatNoneCame) {
  Ask("a");
  Ask("b");
  // b is refused at once and never reaches the device, since a is still open.
  EXPECT_EQ(Run(1), "b- ");
  EXPECT_EQ(ads.size(), 1u);
  Run(5);
  // Time alone does not give up on a. It takes a new request after a few seconds: a then hears no,
  // and c goes to the device.
  Ask("c");
  EXPECT_EQ(Run(), "a- ");
  ASSERT_EQ(ads.size(), 2u);
  ads[0](true);  // the first one after all: it counts for who waits now
  ads[1](true);
  EXPECT_EQ(Run(), "c+ ");

  Korvo::StandIn::Instance().showVideo = {};
  Ask("d");
  EXPECT_EQ(heard, "d- ") << "there is none";
}
}  // namespace
