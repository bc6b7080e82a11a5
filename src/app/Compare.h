#pragma once
#include <string>

// Compares a picture with the one that was kept of it, both reduced to 144 pixels in width: other graphics drivers and
// versions of libraries make no difference, a thing that moved or changed does. Answers where they differ, or nothing.
std::string ComparePictures(const std::string& picture, const std::string& kept);
// Keeps it, reduced. Empty on success.
std::string KeepPicture(const std::string& picture, const std::string& kept);
