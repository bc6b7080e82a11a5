#include "engine/Object.h"

// The components of the engine that templates may name, by alphabet.
constexpr ClassEntry ENGINE_CLASSES[] = {
    Class<class Camera>, Class<class Canvas>, Class<class Collider>,  Class<class Column>, Class<class FitSize>,
    Class<class Grid>,   Class<class Image>,  Class<class Mask>,      Class<class Row>,    Class<class SafeArea>,
    Class<class Sprite>, Class<class Text>,   Class<class WorldText>,
};

std::span<const ClassEntry> EngineClasses() { return ENGINE_CLASSES; }
