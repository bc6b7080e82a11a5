#include "engine/Json.h"

#include <gtest/gtest.h>

#include <limits>

namespace {
enum class EMood { Calm, Angry = 4 };
struct Hole {
  int ID = 7;
  FIELDS(ID)
};
struct Battle {
  int Level = 1;
  std::int64_t Seed = 0;
  float Exp = 0;
  double Damage = 0;
  bool Fast = false;
  EMood Mood = EMood::Calm;
  std::string Name;
  std::vector<Hole> Holes;
  std::optional<Hole> Home;
  std::shared_ptr<Hole> Shared;
  OrderedMap<int, double> PerTower;
  std::vector<std::vector<int>> Shape;
  FIELDS(Level, Seed, Exp, Damage, Fast, Mood, Name, Holes, Home, Shared, PerTower, Shape)
};

Battle FullBattle() {
  Battle run;
  run.Level = -3;
  run.Seed = 9'007'199'254'740'993;
  run.Exp = 0.1f;
  run.Damage = 1500;
  run.Fast = true;
  run.Mood = EMood::Angry;
  run.Name = "a\"\\\n\x01 é塔😀";
  run.Holes = {{1}, {2}};
  run.Home = Hole{3};
  run.PerTower[12] = 1e15;
  run.PerTower[3] = 0.25;
  run.Shape = {{1, 0}, {}};
  return run;
}
const char* const FULL_TEXT =
    R"({"Level":-3,"Seed":9007199254740993,"Exp":0.1,"Damage":1500.0,"Fast":true,"Mood":4,)"
    R"("Name":"a\"\\\n\u0001 \u00E9\u5854\uD83D\uDE00","Holes":[{"ID":1},{"ID":2}],"Home":{"ID":3},"Shared":null,)"
    R"("PerTower":{"12":1E+15,"3":0.25},"Shape":[[1,0],[]]})";

TEST(Json, StoredFormIsFixed) {
  EXPECT_EQ(ToJson(FullBattle()), FULL_TEXT);
  EXPECT_EQ(ToJson(std::vector<double>{5, 0.5, 1.0 / 3, 1e-5, 1.2345678901234567e17}),
            "[5.0,0.5,0.333333333333333,1E-05,1.23456789012346E+17]");
  EXPECT_EQ(ToJson(std::vector<float>{5, 0.1f, 1e20f}), "[5,0.1,1E+20]");
  EXPECT_EQ(ToJson(std::string("\xFF\xC0\x80 \xED\xA0\x80")), R"("\uFFFD\uFFFD\uFFFD \uFFFD\uFFFD\uFFFD")")
      << "bytes that are no UTF-8";
  EXPECT_EQ(ToJson(std::vector<double>{std::numeric_limits<double>::infinity()}), "[null]");
}

TEST(Json, ComesBackAsItWas) {
  auto run = FromJson<Battle>(FULL_TEXT);
  ASSERT_TRUE(run);
  EXPECT_EQ(ToJson(*run), FULL_TEXT);
  EXPECT_EQ(run->Name, FullBattle().Name);
  EXPECT_EQ(run->PerTower.begin()->first, 12) << "maps keep their order";
}

TEST(Json, ReadsWhatAnotherVersionWrote) {
  auto run = FromJson<Battle>(
      R"( {"Gone":{"Level":[1,{"ID":2}]}, "Exp":3, "Damage":2, "Holes":[{},{"ID":null}], "Home":null,
                               "Name":null, "Shared":{"ID":5}, "Level":2.0} )");
  ASSERT_TRUE(run);
  EXPECT_EQ(run->Level, 2);
  EXPECT_EQ(run->Exp, 3);
  EXPECT_EQ(run->Damage, 2);
  ASSERT_EQ(run->Holes.size(), 2u);
  EXPECT_EQ(run->Holes[0].ID, 7);
  EXPECT_EQ(run->Holes[1].ID, 7);
  ASSERT_TRUE(run->Shared);
  EXPECT_EQ(run->Shared->ID, 5);
}

TEST(Json, RefusesWhatDoesNotFit) {
  for (const char* text : {"", "{", "[]", "7", "{} x", R"({"Level":"7"})", R"({"Level":3000000000})",
                           R"({"Level":1e99})", R"({"Name":5})", R"({"Fast":1})", R"({"Holes":{}})", R"({"Holes":[5]})",
                           R"({"PerTower":{"x":1}})", R"({"Exp":1e99})", R"({"Name":"\xFF"})", R"({"Home":[]})"}) {
    SCOPED_TRACE(text);
    EXPECT_FALSE(FromJson<Battle>(text));
  }
  Battle run;
  EXPECT_FALSE(FromJson(FieldRef{&TypeOf<Battle>::type, &run}, R"({"Exp":1e99,"Holes":[5,{"ID":3}],"Level":2})"));
  EXPECT_EQ(run.Level, 2) << "the rest is there";
  EXPECT_EQ(run.Holes.at(1).ID, 3);
  EXPECT_FALSE(FromJson<Battle>(std::string(1'000'000, '[')));
  EXPECT_FALSE(FromJson<Battle>(R"({"Gone":)" + std::string(1'000'000, '[')));
}

struct Profile {
  std::string ID = "p1";
  int TopWave = 512;
  OrderedMap<int, int> Heroes;
  std::vector<int> Skills{4, 5};
  FIELDS(ID, TopWave, Heroes, Skills)
};
TEST(Json, IndentedFormAlignsNames) {
  EXPECT_EQ(ToIndentedJson(Profile{}), R"(
{
    "ID" : "p1",
    "TopWave" : 512,
    "Heroes"  : {
    },
    "Skills"  : [
        4,
        5
    ]
})");
}
}  // namespace
