#include "ui/menus/TargetTags.h"

EXPORT_CLASS(TargetTags)
