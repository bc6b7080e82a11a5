#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include <thread>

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
}  // namespace
