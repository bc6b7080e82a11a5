#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/Object.h"

// What a window, a row or an actor is made of stands in content/templates as XML, one file each. An element is an
// object with its main component (`Node` has none); attributes are the object's place or the component's fields:
//
//   <Image name="btn_ok" bind="btnOk" sprite="common/button" click="OnClickOk" Button.sound="claim">
//
//   name active pos size anchor pivot rot scale alpha grey layer sorting order     the object
//   Button.sound="claim"       a further component with one of its fields
//   Button.enabled="false"     switches a component off
//   bind="btnOk"               puts the object into the nearest component above with a field of that name
//   click="OnClickOk"          binds an operation of the nearest component that has it (also change, edit)
//   <Use template="RewardItemView" name="reward"> <Set child="frame/icon" sprite="icon/coin"/> </Use>
//                              a copy of another template, and what is different in it
//
// What is missing, superfluous or of the wrong type is an error with file and line; the game logs it once and goes
// on without that thing.

// A living copy, named after the template; nullptr (and one line in the log) if there is no such template.
Object* Instantiate(std::string_view name, Object* parent = nullptr);
bool HasTemplate(std::string_view name);
// What the copies are made of, to look at; nullptr if there is no such template.
const Object* FindPrototype(std::string_view name);

// Reads every template of the pack and answers all that is wrong, one line each.
std::vector<std::string> CheckTemplates();

// Templates out of a text instead of the pack, for tests and tools. `file` is named in errors.
void AddTemplate(std::string_view name, std::string_view xml, std::string_view file = "test");
void ForgetTemplates();

// Tells whether a name that a field of the kind "Text", "Picture", "Sound" ... holds exists.
using NameCheck = bool (*)(std::string_view name);
void CheckNames(std::string_view kind, NameCheck check);
