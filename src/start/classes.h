#pragma once

// Lets templates name the classes of all folders.
void RegisterGameClasses();
