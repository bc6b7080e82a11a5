#pragma once
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "../src/Precompiled.h"
