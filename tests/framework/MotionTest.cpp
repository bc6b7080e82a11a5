#include <gtest/gtest.h>

#include "config/Texts.h"
#include "engine/Clips.h"
#include "engine/Image.h"
#include "engine/ObjectPool.h"
#include "engine/Pointer.h"
#include "engine/Text.h"
#include "engine/Time.h"
#include "framework/EffectManager.h"
#include "framework/GlideAnim.h"
#include "framework/Lists.h"
#include "framework/PageScrollView.h"
#include "framework/PictureSortStyle.h"
#include "framework/SettingModule.h"
#include "framework/ShakeAnim.h"
#include "framework/UIExtension.h"
#include "tests/support/Content.h"
#include "tests/support/ExpectLog.h"
#include "tests/support/InterfaceTest.h"
#include "tests/support/TemplateTest.h"

namespace {
class MotionTest : public TemplateTest {};

TEST_F(MotionTest, NumbersCountToTheirEnd) {
  Text& label = *Make("<Text/>")->Get<Text>();
  const struct {
    std::function<Tween()> count;
    const char *half, *end;
  } CASES[] = {
      {[&] { return UIExtension::DOTextNumber(&label, 0, 12500, 1); }, "6250", "12.5K"},
      {[&] { return UIExtension::DOTextNumber(&label, 0, 1e12, 1); }, "500G", "1000G"},
      {[&] { return UIExtension::DOTextNumberFormat(&label, 0., 20000., 1, "+{0}"); }, "+10K", "+20K"},
      {[&] { return UIExtension::DOTextNumberFormat(&label, 10, -5, 1, "{0} left"); }, "2 left", "-5 left"},
  };
  for (const auto& [count, half, end] : CASES) {
    count();
    game.Run(.5f);
    EXPECT_EQ(label.text, half);
    game.Run(.6f);
    EXPECT_EQ(label.text, end);
  }
  UIExtension::DOText(&label, "Grüße", 1);
  game.Run(.65f);
  EXPECT_EQ(label.text, "Grü<color=#00000000>ße");
  game.Run(.5f);
  EXPECT_EQ(label.text, "Grüße");
}

TEST_F(MotionTest, ANamedMotionTellsItsEnd) {
  OpenContent();
  Object* body = Make(R"(<Node Clips.clips="walker" GlideAnim.OverHide="true" GlideAnim.endless="daiji"/>)");
  GlideAnim& glide = *body->Get<GlideAnim>();
  int first = 0, second = 0;
  glide.Play("attack", [&] { ++first; });
  glide.Play("attack", [&] { ++second; });
  EXPECT_TRUE(glide.IsPlaying("attack"));
  game.Run(5);
  EXPECT_EQ(first, 0) << "another one took its place";
  EXPECT_EQ(second, 1);
  EXPECT_FALSE(body->IsActive());

  body->SetActive(true);
  glide.Play("attack", [&] { ++first; });
  glide.Stop("daiji");
  EXPECT_TRUE(glide.IsPlaying());
  glide.Stop("attack");
  EXPECT_EQ(first, 1);
  EXPECT_FALSE(glide.IsPlaying() || body->IsActive());
  glide.Stop("attack");
  EXPECT_EQ(first, 1);

  body->SetActive(true);
  glide.Play("daiji", [&] { ++first; });
  game.Run(5);
  EXPECT_TRUE(body->IsActive());
  EXPECT_FALSE(glide.IsPlaying()) << "what never ends is settled";
  body->SetActive(false);
  EXPECT_EQ(first, 1) << "who is hidden tells nothing";
}

TEST_F(MotionTest, ShakesRestAndReturn) {
  Object* gift = Make("<Node ShakeAnim.autoPlay='true' ShakeAnim.shakeCount='2'/>");
  float most = 0;
  for (int i = 0; i < 40; ++i) {
    game.Run(1 / 60.f);
    most = std::max(most, gift->rotation);
  }
  EXPECT_GE(most, 5);
  EXPECT_NEAR(gift->rotation, 0, .01f);
  game.Run(1.1f);
  EXPECT_GT(gift->rotation, 0);
  gift->SetActive(false);
  EXPECT_EQ(gift->rotation, 0);
  Object* lamp = Make("<Node SpriteFadeAnim.alphaFrom='.5' SpriteFadeAnim.duration='.5'/>");
  EXPECT_EQ(lamp->alpha, .5f);
  game.Run(.5f);
  EXPECT_NEAR(lamp->alpha, 1, .01f);
  game.Run(.5f);
  EXPECT_NEAR(lamp->alpha, .5f, .02f);
}

TEST_F(MotionTest, WhatTurnsStandsStillWithTheGame) {
  const Object* wheel = Make("<Node AutoRotate.rotSpeed='90'/>");
  game.Run(1);
  EXPECT_NEAR(wheel->rotation, 90, .01f);
  const Life pause;
  GameTime::Pause(pause, "test");
  game.Run(1);
  EXPECT_NEAR(wheel->rotation, 90, .01f);
}

TEST_F(MotionTest, PicturesHaveArrangements) {
  Object* window = Make(R"(<Node><Node name="gems" pos="1 1"/><Node name="hero"/>
    <PictureSortStyle CurrentStyle="day_1"><Node name="day_1"><Node name="gems" pos="-90 0" scale="2"/></Node>
    <Node name="day_2"><Node name="hero" pos="5 0" order="3"/><Node name="gone"/></Node></PictureSortStyle></Node>)");
  auto& styles = *window->GetBelow<PictureSortStyle>();
  const Object &gems = *window->Find("gems"), &hero = *window->Find("hero");
  EXPECT_EQ(gems.position.x, -90);
  EXPECT_EQ(gems.scale.x, 2);
  styles.Show("day_2");
  EXPECT_EQ(hero.position.x, 5);
  EXPECT_EQ(hero.order, 3);
  styles.Show("day_9");
  EXPECT_EQ(styles.CurrentStyle, "");
  EXPECT_EQ(hero.position.x, 5);
}

TEST_F(MotionTest, PicturesAndSkinsFollowTheLanguage) {
  OpenContent();
  SettingModule::Instance().SetLanguage(ELanguageType::English);
  Object* sign = Make(R"(<Image sprite="icon/coin" LocalizedSprite.languages="German French"
    LocalizedSprite.sprites="icon/ticket|icon/star"/>)");
  const std::string& shown = sign->Get<Image>()->sprite;
  EXPECT_EQ(shown, "icon/coin");
  SettingModule::Instance().SetLanguage(ELanguageType::German);
  EXPECT_EQ(shown, "icon/ticket");
  SettingModule::Instance().SetLanguage(ELanguageType::Korean);
  EXPECT_EQ(shown, "icon/ticket") << "there is none for it";
}

TEST_F(MotionTest, MovingPartsPlayOneClip) {
  OpenContent();
  AddTemplate("hit", "<Node><Node name='body' Clips.clips='walker' Clips.play='daiji'/></Node>");
  Object* root = Scene::Make("Board");
  EXPECT_FALSE(EffectManager::PlaySkeleton("hit", "attack", root, {0, 0}, {.isRepeat = true})) << "only moves one";
  Ref<Object> effect =
      EffectManager::PlaySkeleton("hit", "attack", root, {0, 0}, {.duration = .5f, .dontDestroy = true}, true);
  const Clips& clips = *effect->GetBelow<Clips>();
  EXPECT_EQ(clips.Current(), "attack");
  EXPECT_FALSE(clips.IsLooping());
  EXPECT_EQ(clips.object->scale.x, -1);
  game.Run(1);
  EffectManager::ClearUsing();
  EXPECT_TRUE(effect) << "it belongs to whoever played it";
  EXPECT_EQ(EffectManager::PlaySkeleton("hit", "daiji", root, {4, 0}, {.isRepeat = true}), effect.Get());
  EXPECT_EQ(effect->position.x, 4);
  EffectManager::FreeEffect(effect.Get());

  // One that played in a pause keeps game time again, and leaves the pool after three minutes.
  EffectManager::PlayEffect("hit", root, {0, 0}, {.duration = .1f, .unscaleTime = true});
  EXPECT_TRUE(clips.unscaled);
  game.Run(1);
  EffectManager::PlayEffect("hit", root, {0, 0}, {.duration = .1f});
  EXPECT_FALSE(clips.unscaled);
  const auto parked = [] {
    const Object* pool = Scene::Find("ObjectPool");
    return pool ? pool->Children().size() : 0;
  };
  game.Run(170);
  EXPECT_EQ(parked(), 1u);
  game.Run(30);
  EXPECT_EQ(parked(), 0u);
  ObjectPool::PreLoad("hit"), ObjectPool::PreLoad("hit");
  EXPECT_EQ(parked(), 1u) << "one is enough";
}

// ---- with fingers

class ListsTest : public InterfaceTest {};

TEST_F(ListsTest, ARecordIsARow) {
  RecycleList& list = *Make(R"(<RecycleList size="400 400"><Node size="400 100"><Text/></Node></RecycleList>)")
                           ->GetBelow<RecycleList>();
  std::vector<int> records(50), none;
  std::set<int> shown;
  const auto fill = [&](Object&, int i) { shown.insert(i); };
  VerticalScrollView::SetData(list, &records, fill);
  EXPECT_TRUE(shown.contains(0) && !shown.contains(20));
  list.ScrollTo(20);
  shown.clear();
  VerticalScrollView::SetData(list, &records, fill);
  EXPECT_TRUE(shown.contains(20) && !shown.contains(0)) << "as many as before: it stays where it is";
  VerticalScrollView::SetData(list, &none, fill);
  EXPECT_EQ(list.Count(), 0);
}

TEST_F(ListsTest, PagesLieAboveEachOtherAsWell) {
  PageScrollView& pages = *Make(R"(<PageScrollView horizontal="false" vertical="true" Threshold="10" size="400 300">
    <Column><Node size="400 300"/><Node size="400 300"/><Node size="400 300"/></Column></PageScrollView>)")
                               ->GetBelow<PageScrollView>();
  std::string heard;
  pages.turned.Add(pages.life, [&](int page) { heard += fmt::format("to {} ", page); });
  pages.arrived.Add(pages.life, [&](int page) { heard += fmt::format("on {} ", page); });
  Drag(MIDDLE, {0, 40}, 5);
  Run(30);
  EXPECT_EQ(heard, "to 1 on 1 ");
  pages.SetStop(true);
  Drag(MIDDLE, {0, 40}, 5);
  pages.ChangePage(2);
  Run(30);
  EXPECT_EQ(pages.Page(), 1);
  pages.SetStop(false);
  pages.ChangePage(2, false);
  EXPECT_EQ(pages.Offset().y, 600);
  EXPECT_EQ(heard, "to 1 on 1 to 2 on 2 ");
}
}  // namespace
