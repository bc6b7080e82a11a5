#include "engine/Fields.h"

#include <gtest/gtest.h>

namespace {
enum class ESize { Tiny, Small = 3, Boss = 100 };
struct Foe {
  int ID = 0;
  ESize Size = ESize::Tiny;
  std::vector<int> Drops;
  std::vector<std::string> Words;
  std::vector<std::vector<int>> Shape;
  glm::vec2 Place{};
  Colour Tint;
  Id<struct PropCfg> Prop;
  FIELDS(ID, Size, Drops, Words, Shape, Place, Tint, Prop)
};

TEST(Fields, TextGoesInAndComesOut) {
  const struct {
    const char *field, *text, *out;
  } CASES[] = {
      {"ID", " 42 ", "42"},           {"Size", "Boss", "Boss"},           {"Size", "3", "Small"},
      {"Size", "55", "55"},           {"Drops", "1  2 3", "1 2 3"},       {"Words", "a b|c||", "a b|c||"},
      {"Shape", "1 0/2", "1 0/2"},    {"Place", "1.5 -2", "1.5 -2"},      {"Place", "2", "2 2"},
      {"Tint", "#102030", "#102030"}, {"Tint", "#10203040", "#10203040"}, {"Prop", "7", "7"},
  };
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.text);
    Foe foe;
    FieldRef field = FindField(TypeOf<Foe>::type, &foe, c.field);
    ASSERT_TRUE(field.type);
    EXPECT_TRUE(FromText(field, c.text));
    EXPECT_EQ(ToText(field), c.out);
  }
}

TEST(Fields, RefuseWhatDoesNotFit) {
  for (auto [field, text] :
       {std::pair{"ID", "4x"}, {"ID", ""}, {"Size", "Huge"}, {"Drops", "1 b"}, {"Tint", "#12"}, {"Place", "1 2 3"}}) {
    SCOPED_TRACE(text);
    Foe foe;
    EXPECT_FALSE(FromText(FindField(TypeOf<Foe>::type, &foe, field), text));
  }
  Foe foe;
  EXPECT_EQ(FindField(TypeOf<Foe>::type, &foe, "Nothing").type, nullptr);
  EXPECT_EQ(TypeOf<Id<struct PropCfg>>::type.refers, "PropCfg");
}
}  // namespace
