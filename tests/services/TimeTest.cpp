#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include <thread>

#include "framework/TimeHelper.h"
#include "services/native/Channel.h"
#include "services/native/Codes.h"
#include "services/native/StandIn.h"
#include "services/profile/KVDUserData.h"
#include "services/time/KVUNtpTimeAsync.h"
#include "services/time/KVUTime.h"
#include "services/time/KVUTimeClient.h"
#include "tests/support/Game.h"

namespace {
using namespace Korvo;

// A server on this machine that answers one request, whatever it was.
class Server {
 public:
  Server(int type, std::string answer) : _socket(socket(AF_INET, type, 0)) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    bind(_socket, reinterpret_cast<sockaddr*>(&address), size);
    getsockname(_socket, reinterpret_cast<sockaddr*>(&address), &size);
    place = "127.0.0.1:" + std::to_string(ntohs(address.sin_port));
    const timeval patience{5, 0};
    setsockopt(_socket, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
    if (type == SOCK_STREAM) listen(_socket, 1);
    _thread = std::thread([this, type, answer = std::move(answer)] {
      char request[1000];
      if (type == SOCK_DGRAM) {
        sockaddr_in client{};
        socklen_t clientSize = sizeof client;
        if (recvfrom(_socket, request, sizeof request, 0, reinterpret_cast<sockaddr*>(&client), &clientSize) > 0)
          sendto(_socket, answer.data(), answer.size(), 0, reinterpret_cast<sockaddr*>(&client), clientSize);
        return;
      }
      const int connection = accept(_socket, nullptr, nullptr);
      if (connection < 0) return;
      if (recv(connection, request, sizeof request, 0) > 0) send(connection, answer.data(), answer.size(), 0);
      close(connection);
    });
  }
  ~Server() {
    _thread.join();
    close(_socket);
  }
  std::string place;

 private:
  int _socket;
  std::thread _thread;
};

std::string Page(const std::string& body) {
  return fmt::format("HTTP/1.1 200 OK\r\nContent-Length: {}\r\nConnection: close\r\n\r\n{}", body.size(), body);
}
std::string Packet(std::uint32_t since1900, char mode = 4, char stratum = 2) {
  std::string bytes(48, '\0');
  bytes[0] = static_cast<char>(0x18 | mode);
  bytes[1] = stratum;
  since1900 = htonl(since1900);
  std::memcpy(&bytes[40], &since1900, 4);
  return bytes;
}

class NetworkTime : public testing::Test {
 protected:
  // What both together say.
  std::string Ask(const std::string& addresses) {
    std::optional<std::string> answer;
    auto& client = KVUTimeClient::Instance();
    client.Connect(addresses);
    client.GetTime([&](const std::string& text) { answer = text; });
    for (int i = 0; i < 5000 && !answer; ++i) {
      game.Run(1 / 60.f);
      usleep(1000);
    }
    return answer.value_or("nobody answered");
  }
  Game game;
};

TEST_F(NetworkTime, OutOfAPageOrAServer) {
  const Server page(SOCK_STREAM, Page("2024-03-13 15:20:00\n"));
  EXPECT_EQ(Ask("http://" + page.place), "2024-03-13 15:20:00\n");
  const Server silent(SOCK_DGRAM, Packet(0)), good(SOCK_DGRAM, Packet(0xE0000000));
  EXPECT_EQ(Ask(silent.place + "," + good.place), "2019-02-02 11:39:44");
}

TEST_F(NetworkTime, SetsTheClock) {
  const Server page(SOCK_STREAM, Page("2024-03-13 15:20:00")), other(SOCK_DGRAM, Packet(3919332000));
  KVUTimeClient::Instance().Connect("http://" + page.place + "," + other.place);
  KVUTime& clock = KVUTime::Instance();
  clock.Init();
  EXPECT_EQ(clock.GetUTCTime(), 0);
  for (int i = 0; i < 5000 && !clock.IsTrusted(); ++i) {
    game.Run(1 / 60.f);
    usleep(1000);
  }
  EXPECT_EQ(KVUTime::ToText(clock.GetUTCTime()), "2024-03-13 15:20:00") << "whoever of them was first";
}

TEST_F(NetworkTime, NotOutOfALoginPage) {
  const Server page(SOCK_STREAM, Page("<html>Welcome to the hotel</html>")), good(SOCK_DGRAM, Packet(0xE0000000));
  EXPECT_EQ(Ask("http://" + page.place + "," + good.place), "2019-02-02 11:39:44");
}

TEST_F(NetworkTime, NeverOutOfABrokenPacket) {
  const auto read = [](const std::string& bytes) {
    return KVUNtpTimeAsync::Read({reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size()});
  };
  EXPECT_TRUE(read(Packet(0xE0000000)));
  EXPECT_EQ(KVUTime::ToText(*read(Packet(1))), "2036-02-07 06:28:17") << "the count began anew";
  for (const std::string& broken : {std::string(), Packet(0xE0000000).substr(0, 47), Packet(0xE0000000, 3),
                                    Packet(0xE0000000, 4, 0), Packet(0xE0000000, 4, 16), Packet(0)})
    EXPECT_FALSE(read(broken));
}

// ---- the clock, whatever the network says and when

class Clock : public testing::Test {
 protected:
  Clock() {
    My().deviceClock = [this] { return device; };
    KVUTimeClient::Instance().sources.assign(2, [this](KVUTimeClient::Answer answer) { asked.push_back(answer); });
    Channel::CallBack().Add(life, [this](int code, const std::string&) { heard += (code == CODE_TIME_READY); });
  }
  static KVUTime& My() { return KVUTime::Instance(); }
  static std::int64_t Of(std::string_view text) { return *KVUTime::GetUTCTimeByDate(text); }

  Game game;
  Life life;
  std::int64_t device = Of("2031-01-01 00:00:00");  // the player moved it
  std::vector<KVUTimeClient::Answer> asked;
  int heard = 0;
};

TEST_F(Clock, BelievesTheFirstWhoKnowsAndNotTheDevice) {
  My().Init();
  EXPECT_EQ(My().GetUTCTime(), 0);
  ASSERT_EQ(asked.size(), 2u);
  asked[0]("");
  EXPECT_EQ(heard, 0) << "the other one may still know";
  game.Run(3);
  asked[1]("2024-03-13 15:20:00");
  device += 1000;
  game.Run(10);
  EXPECT_EQ(KVUTime::ToText(My().GetUTCTime()), "2024-03-13 15:20:10");
  EXPECT_EQ(heard, 1);
  EXPECT_EQ(asked.size(), 2u);
}

TEST_F(Clock, GoesOnWhileTheDeviceSleeps) {
  My().Init();
  asked[0]("2024-03-13 15:20:00");
  TimeHelper::KeepUp(100);
  game.Run(1);
  TimeHelper::KeepUp(101 + 8 * 3600);  // a laptop was closed, and nobody said so
  EXPECT_EQ(KVUTime::ToText(My().GetUTCTime()), "2024-03-13 23:20:01");
}

// He starts the game, puts the phone away at once and comes back in the evening: the answer has waited for him.
TEST_F(Clock, BelievesNoAnswerFromBeforeASleep) {
  const std::function<void()> sleeps[] = {[] {
                                            TimeHelper::KeepUp(100);
                                            TimeHelper::KeepUp(100 + 8 * 3600);
                                          },
                                          [] { My().AskAgain(); }};  // as a page does that comes to the front
  for (const auto& sleep : sleeps) {
    asked.clear();
    My().AskAgain();
    ASSERT_EQ(asked.size(), 2u);
    sleep();
    for (const auto& answer : std::exchange(asked, {})) answer("2024-03-13 15:20:00");
    EXPECT_EQ(My().GetUTCTime(), device);
    ASSERT_EQ(asked.size(), 2u) << "he is asked again";
    for (const auto& answer : std::exchange(asked, {})) answer("2024-03-13 23:20:00");
    EXPECT_EQ(KVUTime::ToText(My().GetUTCTime()), "2024-03-13 23:20:00");
  }
}

TEST_F(Clock, MakesDoWithTheDeviceUntilSomebodyAnswers) {
  KVDUserData::GetInstance().m_LastOpenData = 20240310;
  My().Init();
  for (const auto& answer : std::exchange(asked, {})) answer("2024-02-30 00:00:00");
  EXPECT_EQ(My().GetUTCTime(), device);
  EXPECT_FALSE(My().IsTrusted());
  EXPECT_TRUE(asked.empty()) << "not at once again";
  game.Run(31);
  My().GetUTCTime();
  ASSERT_EQ(asked.size(), 2u);
  asked[0]("2024-03-13 15:20:00");
  asked[1]("2024-03-13 15:20:09");
  EXPECT_EQ(My().GetUTCTime(), Of("2024-03-13 15:20:00"));
  EXPECT_EQ(heard, 2);
  EXPECT_EQ(KVDUserData::GetInstance().u_day_gap, 3) << "days since he was here";
  asked.clear();
  My().AskAgain();
  asked.at(0)("2024-03-22 15:20:00");
  EXPECT_EQ(KVDUserData::GetInstance().u_day_gap, 3) << "he was never away, only his page was not closed";
}

// A page that he has come back to all day asks as soon as a new one if the network is slow for a moment.
TEST_F(Clock, LosesNoPatienceWithTheNetworkWhileItAnswers) {
  const auto answerAll = [this](const char* text) {
    for (const auto& answer : std::exchange(asked, {})) answer(text);
  };
  for (int i = 0; i < 70; ++i) {
    My().AskAgain();
    answerAll("2024-03-13 15:20:00");
  }
  My().AskAgain();
  answerAll("");
  My().GetUTCTime();
  EXPECT_TRUE(asked.empty()) << "not at once again";
  game.Run(31);
  My().GetUTCTime();
  EXPECT_EQ(asked.size(), 2u);
}

TEST_F(Clock, AsksTheNetworkOnceTheTesterGivesTheDeviceBack) {
  StandIn::Instance().isDebug = true;
  My().SetDebug(true);
  My().Init();
  EXPECT_EQ(My().GetUTCTime(), device);
  EXPECT_TRUE(asked.empty());
  My().SetDebug(false);
  My().GetUTCTime();
  ASSERT_EQ(asked.size(), 2u);
  asked[0]("2024-03-13 15:20:00");
  EXPECT_EQ(My().GetUTCTime(), Of("2024-03-13 15:20:00"));
}
}  // namespace
