#pragma once
#include <functional>
#include <string>

// What a phone shows by itself, and a desktop has no place for. Whoever stands for the phone opens these windows.

// A strip that comes down from the upper edge, over whatever runs. It leaves after some seconds, or is pushed away.
class UIPhoneNotice;
struct PhoneNoticeData {
  std::string icon, title, content;
  std::function<void()> touched;
};

// Argument of UIAchievementsPop: a std::vector of these.
class UIAchievementsPop;
struct AchievementData {
  std::string name, content;
  int steps = 0, goal = 0;  // a goal of 0 has no steps
  bool isReached = false;
};
