#include "engine/Fields.h"
