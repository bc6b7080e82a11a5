#include "framework/SavedValues.h"

#include <gtest/gtest.h>

#include "tests/support/ExpectLog.h"
#include "tests/support/Game.h"

namespace {
struct Line {
  int ID = 0;
  int Num = 1;
  FIELDS(ID, Num)
};

class SavedValues : public testing::Test {
 protected:
  static std::string Stored(std::string_view key) {
    CloudDataStorage::WriteEdited();
    return CloudDataStorage::GetString(key, "nothing");
  }
  Game game;
};

TEST_F(SavedValues, AreReadOnceAndStoredWhenSet) {
  SerializeInt number("Int", 5);
  EXPECT_EQ(number.Get(), 5);
  EXPECT_EQ(CloudDataStorage::GetInt("Int", -1), -1) << "a default is not stored";
  number.Add(2);
  number.Minus(10);
  EXPECT_EQ(SerializeInt("Int", 0).Get(), -3);
  number.Set(2'000'000'000);
  number.Add(2'000'000'000);
  EXPECT_EQ(number.Get(), 2'147'483'647);

  SerializeDouble coin("Coin", 1);
  EXPECT_EQ(coin.Get(), 1);
  coin.Add(0.5);
  EXPECT_EQ(Stored("Coin"), "1.5");
  coin.Set(638412345678901234.);
  EXPECT_EQ(Stored("Coin"), "6.38412345678901E+17");
  EXPECT_EQ(SerializeDouble("Coin", 0).Get(), 6.38412345678901e17);

  SerializeString name("Name", "Ann");
  name.Set("Bo");
  EXPECT_EQ(SerializeString("Name", "").Get(), "Bo");
  SerializeFloat("Float", 1).Set(0.1f);
  EXPECT_EQ(SerializeFloat("Float", 1).Get(), 0.1f);
}

TEST_F(SavedValues, FlagsAreOneOrZero) {
  CloudDataStorage::SetInt("Flag", 2);
  SerializeBool flag("Flag", true);
  EXPECT_FALSE(flag.Get());
  flag.Set(false);
  EXPECT_EQ(CloudDataStorage::GetInt("Flag", 0), 2) << "no change, nothing stored";
  flag.Set(true);
  EXPECT_EQ(CloudDataStorage::GetInt("Flag", 0), 1);
  EXPECT_TRUE(SerializeBool("New", true).Get());
}

TEST_F(SavedValues, ListsHoldANumberOnce) {
  SerializeList<int> list("List");
  EXPECT_EQ(Stored("List"), "nothing");
  list.SetValue(3, 7);
  EXPECT_EQ(Stored("List"), "[0,0,0,7]");
  list.Add(7);
  list.Add(8);
  list.Add(std::vector{8, 8});
  list.Remove(0);
  list.Remove(9);
  EXPECT_EQ(Stored("List"), "[0,0,7,8,8,8]");
  EXPECT_EQ(list.GetValue(50), 0);
  EXPECT_EQ(SerializeList<int>("List").Get(), list.Get());
  list.Clear();
  EXPECT_EQ(Stored("List"), "[]");

  SerializeList<bool> flags("Flags", {true});
  EXPECT_EQ(Stored("Flags"), "[true]") << "a default list is stored";
  flags.SetValue(2, true);
  EXPECT_EQ(Stored("Flags"), "[true,false,true]");
  EXPECT_FALSE(SerializeList<bool>("Flags").GetValue(1));
}

TEST_F(SavedValues, EqualRecordsAreDifferentItems) {
  SerializeList<Line> lines("Lines");
  lines.Add(Line{1, 2});
  lines.Add(Line{1, 2});
  EXPECT_EQ(Stored("Lines"), R"([{"ID":1,"Num":2},{"ID":1,"Num":2}])");
  lines.Remove(Line{1, 2});
  EXPECT_EQ(lines.Get().size(), 2u);
  lines.Edit()[1].Num = 5;
  lines.Remove(lines.Get()[0]);
  EXPECT_EQ(Stored("Lines"), R"([{"ID":1,"Num":5}])");

  SerializeList<std::shared_ptr<Line>> shared("Shared");
  const auto line = std::make_shared<Line>();
  shared.Add(line);
  shared.Add(line);
  shared.Add(std::make_shared<Line>());
  EXPECT_EQ(shared.Get().size(), 2u);
  EXPECT_EQ(Stored("Shared"), R"([{"ID":0,"Num":1},{"ID":0,"Num":1}])");
  EXPECT_EQ(SerializeList<std::shared_ptr<Line>>("Shared").Get().size(), 2u);
}

TEST_F(SavedValues, DictionariesKeepTheirOrder) {
  SerializeDictionary<int, Line> lines("Lines");
  lines.SetValue(205, {3, 4});
  lines.SetValue(101, {});
  EXPECT_EQ(Stored("Lines"), R"({"205":{"ID":3,"Num":4},"101":{"ID":0,"Num":1}})");
  EXPECT_EQ(lines.GetValue(205).Num, 4);
  EXPECT_EQ(lines.GetValue(7, {9, 9}).ID, 9);
  lines.Remove(205);
  EXPECT_EQ(Stored("Lines"), R"({"101":{"ID":0,"Num":1}})");
  EXPECT_EQ((SerializeDictionary<int, Line>("Lines").Count()), 1u);
  EXPECT_FALSE(lines.ContainsKey(205));
}

TEST_F(SavedValues, AnEditedRecordIsWrittenByTheEndOfItsFrame) {
  const auto inStore = [] { return CloudDataStorage::GetString("Lines", "nothing"); };
  {
    SerializeDictionary<int, Line> lines("Lines");
    lines.Edit()[7].Num = 2;
    lines.Edit()[7].ID = 3;
    EXPECT_EQ(inStore(), "nothing");
    game.Run(.1f);
    EXPECT_EQ(inStore(), R"({"7":{"ID":3,"Num":2}})");
    lines.Remove(7);
  }
  EXPECT_EQ(inStore(), "{}") << "it ends earlier than the frame";
  SerializeDictionary<int, Line> lines("Lines");
  lines.SetValue(1, {});
  CloudDataStorage::Clear();
  game.Run(.1f);
  EXPECT_EQ(inStore(), "nothing") << "all was erased";
}

TEST_F(SavedValues, WhatNobodyUnderstandsIsKeptAside) {
  CloudDataStorage::SetString("Coin", "many");
  CloudDataStorage::SetString("List", "[1,2");
  ExpectLog("Coin does not fit");
  EXPECT_EQ(SerializeDouble("Coin", 3).Get(), 3);
  ExpectLog("List does not fit");
  EXPECT_EQ(SerializeList<int>("List", {4}).Get(), std::vector{4});
  EXPECT_EQ(Stored("Coin.damaged"), "many");
  EXPECT_EQ(Stored("List.damaged"), "[1,2");
  EXPECT_EQ(Stored("List"), "[4]");

  CloudDataStorage::SetString("Talents", R"({"1":2,"2":"x","3":4})");
  ExpectLog("Talents does not fit");
  const SerializeDictionary<int, int> talents("Talents");
  EXPECT_EQ(talents.GetValue(1), 2);
  EXPECT_EQ(talents.GetValue(3), 4) << "one entry costs only itself";
  EXPECT_EQ(Stored("Talents"), ToJson(talents.Get())) << "and is told once";
  CloudDataStorage::SetString("Number", "5");
  ExpectLog("Number does not fit");
  EXPECT_EQ(SerializeList<int>("Number", {4}).Get(), std::vector{4});
}
}  // namespace
