#include "ui/parts/TargetTags.h"

EXPORT_CLASS(TargetTags)
