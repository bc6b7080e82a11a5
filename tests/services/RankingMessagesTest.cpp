#include <google/protobuf/util/json_util.h>
#include <google/protobuf/util/message_differencer.h>
#include <gtest/gtest.h>
#include <rankinglist.pb.h>
#include <zlib.h>

#include "services/ranking/KVRWebRequest.h"
#include "services/ranking/ReadRanking.h"
#include "services/ranking/SignTools.h"

// All bytes here were made by hand: a field is its number times 8, plus 2 if a length follows or 0 if it is a number of
// seven bits a byte, the lowest first, each but the last with the eighth bit set.
namespace {
using namespace Korvo;
using namespace com::quillon::rankinglist::r;

// "0A 02 'hi'" as bytes.
std::string Bytes(std::string_view text) {
  std::string bytes;
  for (std::size_t i = 0; i < text.size();) {
    if (text[i] == '\'') {
      const std::size_t end = text.find('\'', i + 1);
      bytes += text.substr(i + 1, end - i - 1);
      i = end + 1;
    } else if (text[i] == ' ') {
      ++i;
    } else {
      bytes += static_cast<char>(std::stoi(std::string(text.substr(i, 2)), nullptr, 16));
      i += 2;
    }
  }
  return bytes;
}

template <class T>
T Read(std::string_view bytes) {
  T message;
  EXPECT_TRUE(message.ParseFromString(Bytes(bytes))) << bytes;
  return message;
}

TEST(RankingMessages, AreWrittenAsTheServiceKnowsThem) {
  RankingScoreCommitReq score;
  for (const std::uint32_t number : {305, 3, 7}) score.add_score(number);
  score.set_is_overwrite(true);
  EXPECT_EQ(score.SerializeAsString(), Bytes("2A 04 B1 02 03 07  38 01"));

  FetchRankingReq fetch;
  fetch.set_end(100);
  EXPECT_EQ(fetch.SerializeAsString(), Bytes("28 64")) << "what is 0 or empty is not written";
  fetch.set_bundle_id("a.b");
  fetch.set_ranking_id("r");
  fetch.set_user_geo("DE");
  fetch.set_start(300);
  EXPECT_EQ(fetch.SerializeAsString(), Bytes("0A 03 'a.b'  12 01 'r'  1A 02 'DE'  20 AC 02  28 64"));

  JoinActivityReqV2 join;
  join.set_score(1);
  join.set_end_time(~std::uint64_t{0});
  EXPECT_EQ(join.SerializeAsString(), Bytes("28 FF FF FF FF FF FF FF FF FF 01  58 01"));

  ActivityGeneratorInfo generated;
  generated.set_level(-1);
  EXPECT_EQ(generated.SerializeAsString(), Bytes("10 FF FF FF FF FF FF FF FF FF 01"));

  HistoryRankingInfo history;
  history.add_player_list("");
  history.add_player_list("a");
  EXPECT_EQ(history.SerializeAsString(), Bytes("12 00  12 01 'a'")) << "but empty ones of a list are";

  // The same two texts have other numbers in these two.
  ActivityPullJoinReq enter;
  ActivityPullCommitReq commit;
  enter.set_room_extends_info("room"), commit.set_room_extends_info("room");
  enter.set_extends_info("me"), commit.set_extends_info("me");
  EXPECT_EQ(enter.SerializeAsString(), Bytes("32 04 'room'  3A 02 'me'"));
  EXPECT_EQ(commit.SerializeAsString(), Bytes("32 02 'me'  3A 04 'room'"));
}

TEST(RankingMessages, KeepTheirOrderAndWhatTheyDoNotKnow) {
  const auto& file = *RankInfo::descriptor()->file();
  EXPECT_EQ(file.name(), "rankinglist.proto");
  ASSERT_EQ(file.message_type_count(), 49);
  for (const auto& [place, name] : std::map<int, std::string_view>{{0, "RankingRemoveReq"},
                                                                   {4, "RankInfo"},
                                                                   {8, "RankZoneFetchReq"},
                                                                   {20, "RankZoneRemoveReq"},
                                                                   {21, "FetchActivityReq"},
                                                                   {36, "HistoryRankingInfoV2"},
                                                                   {37, "ActivityPullCreateReq"},
                                                                   {48, "ActivityGeneratorResp"}})
    EXPECT_EQ(file.message_type(place)->name(), name);

  // Field 4 is not declared, and field 1 is no number.
  const RankInfo odd = Read<RankInfo>("20 05  08 07  12 01 03"), plain = Read<RankInfo>("12 01 03");
  EXPECT_EQ(odd.SerializeAsString(), Bytes("12 01 03  20 05  08 07"));
  EXPECT_FALSE(google::protobuf::util::MessageDifferencer::Equals(odd, plain));

  std::string text;
  google::protobuf::util::MessageToJsonString(Read<RankZoneCommitReq>("0A 01 'g'  28 05"), &text);
  EXPECT_EQ(text, R"({"bundleId":"g","endTime":"5"})");
}

TEST(RankingMessages, RowsAreRead) {
  // 1207 is 0x37 + 9 * 128; the second row has a score of 2^32 - 1, and then two that are fields of their own.
  const auto rows =
      ReadRanking(Bytes("0A 10  0A 04 'anna'  12 04 B7 09 2D 03  1A 02 'hi'"
                        "0A 0E  12 05 FF FF FF FF 0F  10 B1 02  10 03  20 07"
                        "0A 00"));
  ASSERT_TRUE(rows && rows->size() == 3);
  EXPECT_EQ((*rows)[0].user_id, "anna");
  EXPECT_EQ((*rows)[0].scores, (std::vector<std::int32_t>{1207, 45, 3}));
  EXPECT_EQ((*rows)[0].extends_info, "hi");
  EXPECT_EQ((*rows)[1].scores, (std::vector<std::int32_t>{-1, 305, 3}));
  EXPECT_TRUE((*rows)[2].user_id.empty());
}

TEST(RankingMessages, OneBrokenTextIsMendedAndTheRestStays) {
  const std::string broken = "0A 05  0A 03 'a' FF 'b'", whole = "0A 04  0A 02 C3 A4";
  const auto rows = ReadRanking(Bytes(broken + whole + "1A 01 FE"));
  ASSERT_TRUE(rows && rows->size() == 2);
  EXPECT_EQ((*rows)[0].user_id, "a\uFFFDb");
  EXPECT_EQ((*rows)[1].user_id, "ä");

  for (const std::string_view part : {"0A 05  0A 03 'a'", "0A 05  0A 04 'a' FF 'b'", "0A", "00", "FF"})
    EXPECT_FALSE(ReadRanking(Bytes(whole + std::string(part)))) << part;
}

const std::string NID = "3b241101-e2bb-4255-8caf-4136c566a962";
std::string HeaderOf(const Download::Message& message, std::string_view wanted) {
  for (const auto& [name, value] : message.headers)
    if (name == wanted) return value;
  return "none";
}

TEST(RankingMessages, TravelScrambledAndSigned) {
  // 28 ^ 'a' and 64 ^ 'b'; then md5sum of these two bytes and the number.
  const Download::Message sealed = Seal({.bytes = Bytes("28 64"), .bundle_id = "ab"}, NID);
  EXPECT_EQ(sealed.bytes, Bytes("49 06"));
  EXPECT_EQ(sealed.headers,
            (std::vector<std::pair<std::string, std::string>>{
                {"x-ass-bid", "ab"}, {"x-ass-nid", NID}, {"x-ass-sn", "f7e2ee5e17a12837b1762072654c4e7e"}}));
  EXPECT_EQ(sealed.patience, 8);
  EXPECT_EQ(HeaderOf(Seal({.bundle_id = "ab"}, NID), "x-ass-sn"), "");

  const std::string guid = SignTools::MakeGuid();
  EXPECT_NE(guid, SignTools::MakeGuid());
  ASSERT_EQ(guid.size(), NID.size());
  for (std::size_t i = 0; i < guid.size(); ++i) EXPECT_EQ(guid[i] == '-', NID[i] == '-') << guid;
  EXPECT_EQ(guid.find_first_not_of("0123456789abcdef-"), guid.npos);
}

TEST(RankingMessages, OnlyLongOnesAreCompressed) {
  const Download::Message plain = Seal({.bytes = std::string(1024, 'x'), .bundle_id = "x"}, NID);
  EXPECT_EQ(plain.bytes, std::string(1024, '\0'));
  EXPECT_EQ(HeaderOf(plain, "content-encoding"), "none");

  Download::Message packed = Seal({.bytes = std::string(1025, 'x'), .bundle_id = "key"}, NID);
  EXPECT_EQ(HeaderOf(packed, "content-encoding"), "gzip");
  EXPECT_EQ(HeaderOf(packed, "x-ass-sn"), SignTools::getMD5Byte(packed.bytes, NID)) << "of the bytes that travel";
  SignTools::simple_xor(packed.bytes, "key");
  EXPECT_TRUE(packed.bytes.starts_with(Bytes("1F 8B 08"))) << "gzip";
  std::string text(2000, '\0');
  z_stream stream{.next_in = reinterpret_cast<Bytef*>(packed.bytes.data()),
                  .avail_in = static_cast<uInt>(packed.bytes.size()),
                  .next_out = reinterpret_cast<Bytef*>(text.data()),
                  .avail_out = static_cast<uInt>(text.size())};
  inflateInit2(&stream, 16 + MAX_WBITS);
  EXPECT_EQ(inflate(&stream, Z_FINISH), Z_STREAM_END);
  inflateEnd(&stream);
  EXPECT_EQ(text.substr(0, stream.total_out), std::string(1025, 'x'));
}
}  // namespace
