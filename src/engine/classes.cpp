#include "engine/Object.h"

// The components of the engine that templates may name, by alphabet, one line each.
// clang-format off
constexpr ClassEntry ENGINE_CLASSES[] = {
    Class<class Button>,
    Class<class Camera>,
    Class<class Canvas>,
    Class<class ClickAnim>,
    Class<class Clips>,
    Class<class Collider>,
    Class<class Column>,
    Class<class FitSize>,
    Class<class Grid>,
    Class<class Image>,
    Class<class InputField>,
    Class<class Line>,
    Class<class Mask>,
    Class<class Particles>,
    Class<class ProgressBar>,
    Class<class RecycleList>,
    Class<class Row>,
    Class<class SafeArea>,
    Class<class ScrollView>,
    Class<class Slider>,
    Class<class Sprite>,
    Class<class Text>,
    Class<class Toggle>,
    Class<class ToggleGroup>,
    Class<class Trail>,
    Class<class WorldText>,
};
// clang-format on

std::span<const ClassEntry> EngineClasses() { return ENGINE_CLASSES; }
