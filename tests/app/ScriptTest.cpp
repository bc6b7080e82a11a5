#include "app/Script.h"

#include "engine/Button.h"
#include "engine/Text.h"
#include "engine/Tween.h"
#include "tests/support/InterfaceTest.h"

namespace {
// A button below a text, a field to write in, and a panel.
class ScriptTest : public InterfaceTest {
 protected:
  void SetUp() override {
    window = Make(R"(
      <Node name="Content" size="600 800">
        <Image name="button" size="200 80" pos="0 300" Button.sound=""/>
        <Image name="below" size="200 80" Button.sound=""/>
        <Image name="above" size="200 80"/>
        <InputField name="field" size="200 80" pos="0 -200"><Text bind="label"/></InputField>
        <Text name="text" text="Wave 1/5"/>
        <Node name="off" active="false"/>
        <Node name="clear" alpha="0"><Node name="inner"/></Node>
        <Image name="away" size="10 10" pos="700 0"/>
      </Node>)");
    window->Find("Content/button")->Get<Button>()->clicked.Add(window->life, [this] { ++clicks; });
  }

  // Answers what the script ended with.
  std::string Play(std::string_view text, int firstLine = 0) {
    Script script;
    if (std::string problem = script.Read(text, "test"); !problem.empty()) return problem;
    script.Start({.shoot =
                      [this](const std::string& name) {
                        pictures.push_back(name);
                        return name == "refused" ? "no picture" : "";
                      },
                  .match = [](const std::string&) { return ""; },
                  .kill = [this](int line) { restart = line; },
                  .measure = [] {}},
                 firstLine);
    while (!script.IsOver()) {
      Engine::Frame();
      script.BetweenFrames();
    }
    return script.Problem();
  }

  Object* window = nullptr;
  int clicks = 0, restart = 0;
  std::vector<std::string> pictures;
};

TEST_F(ScriptTest, WaitsForWhatGlidesAndFades) {
  Object* content = window->Find("Content");
  content->alpha = 0;
  content->position = {900, 0};
  Tween::Fade(content, 1).After(1).For(.5f);
  Tween::Move(content, {0, 0}).After(1).For(1);
  EXPECT_EQ(Play("expect gone Content/button\n"
                 "tap Content/button\n"
                 "expect seen Content/button\n"
                 "shot first\n"
                 "tap at 360 940 for 0.5s  # the same button\n"
                 "drag Content/button to at 360 640\n"),
            "");
  EXPECT_EQ(clicks, 2);
  EXPECT_EQ(content->position, glm::vec2(0, 0));
  EXPECT_EQ(pictures, std::vector<std::string>{"first"});
}

TEST_F(ScriptTest, WritesIntoFields) {
  EXPECT_EQ(
      Play("type Content/field \"Grumble\"\ntype Content/field \"Ä b #1\"\nexpect text Content/field is \"Ä b #1\""),
      "");
}

TEST_F(ScriptTest, GoesOnAfterAKill) {
  EXPECT_EQ(Play("shot one\nkill\nshot two"), "");
  EXPECT_EQ(restart, 3);
  pictures.clear();
  EXPECT_EQ(Play("shot one\nkill\nshot two", restart), "");
  EXPECT_EQ(pictures, std::vector<std::string>{"two"});
}

TEST_F(ScriptTest, DecidesAndRepeats) {
  Text& text = *window->Find("Content/text")->Get<Text>();
  window->Find("Content/button")->Get<Button>()->clicked.Add(window->life, [&] {
    text.SetText(std::to_string(clicks));
  });
  EXPECT_EQ(Play("while not text Content/text is 5\n"
                 "  tap Content/button\n"
                 "  if text Content/text is 2\n"
                 "    shot two\n"
                 "    if gone Content\n"
                 "      shot never\n"
                 "    end\n"
                 "    again\n"
                 "  end\n"
                 "  if not text Content/text is 4\n"
                 "    shot other\n"
                 "  end\n"
                 "end\n"
                 "shot last"),
            "");
  EXPECT_EQ(clicks, 5);
  EXPECT_EQ(pictures, (std::vector<std::string>{"other", "two", "other", "other", "last"}));
}

TEST_F(ScriptTest, DoesPartsFromWhereverItStands) {
  EXPECT_EQ(Play("do twice\n"
                 "part twice\n"
                 "  do once\n"
                 "  do once\n"
                 "end\n"
                 "shot between\n"
                 "do once\n"
                 "part once\n"
                 "  if seen Content\n"
                 "    shot part\n"
                 "  end\n"
                 "end\n"
                 "shot last"),
            "");
  EXPECT_EQ(pictures, (std::vector<std::string>{"part", "part", "between", "part", "last"}));
  EXPECT_EQ(Play("part round\ndo round\nend\ndo round"), "test:2: this part does itself");
}

TEST_F(ScriptTest, SaysWhatDidNotComeTrue) {
  constexpr struct {
    const char *line, *problem;
  } CASES[] = {
      {"jump", "there is no command 'jump'"},
      {"tap", "too few words; use it like this: tap PLACE"},
      {"wait 2s more words", "'2s' cannot be tested"},
      {"shot one two", "too many words"},
      {"expect seen Content/off", "Content/off is hidden"},
      {"expect seen Content/clear/inner", "Content/clear/inner is hidden"},
      {"expect seen Content/away", "Content/away is not on the screen"},
      {"expect free Content/below", "lies above it"},
      {"expect gone Content", "Content is still there"},
      {"expect text Content/text is \"Wave 2/5\"", "Content/text says \"Wave 1/5\""},
      {"end", "nothing ends here"},
      {"again", "nothing repeats here"},
      {"while seen Content\nif seen Content\nend", "this has no 'end'"},
      {"while seen Content\nend", "this never comes to an end"},
      {"do nothing", "there is no such part"},
      {"expect value nothing is 1", "there is no value 'nothing'"},
      {"expect value language is Welsh", "language is "},
      {"wait seen Content/lost for 2s", "there is no Content/lost, after 2 seconds"},
      {"tap Content/below", "lies above it, after 30 seconds"},
      {"tap Content/text", "Content/text cannot be touched"},
      {"type Content/button \"x\"", "nobody can write there"},
      {"language Welsh", "there is no language 'Welsh'"},
      {"shot refused", "no picture"},
  };
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.line);
    const std::string problem = Play(fmt::format("\nwait 1 # a frame\n{}\nwait 1", c.line));
    EXPECT_TRUE(problem.starts_with("test:3: ")) << problem;
    EXPECT_NE(problem.find(c.problem), problem.npos) << problem;
  }
}
}  // namespace
