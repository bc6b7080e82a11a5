/*
 * Gives each line a category and a prefix from the contexts alive at the time, then keeps it for
 * the panel, prints it, or both. Context and Node enter themselves in lists of the one KVLog while
 * they live, and Write reads those lists.
 */
#include "services/base/KVLog.h"

#include "engine/Log.h"
#include "services/native/Channel.h"
#include "services/native/Codes.h"

namespace Korvo {
bool KVLog::IsDebug() {
  if (KVUtil::IsEditor()) return true;
  std::string& answer = Instance()._isDebug;
  // Empty means not asked yet. The answer is kept, so the device is not asked for each line, until
  // AskAgain clears it.
  if (answer.empty()) answer = Channel::Invoke(CODE_DEBUG);
  return answer == TRUE_TEXT;
}

Enum_Log KVLog::Shown(Enum_Log category) const {
  for (const Enum_Log first : {Enum_Log::ABTest, Enum_Log::Push, Enum_Log::DynamicLevel, Enum_Log::AutoEvent})
    if (std::any_of(_contexts.begin(), _contexts.end(),
                    [&](const Context* context) { return context->_shown == first; }))
      return first;
  return category;
}

bool KVLog::IsLog(Enum_Log category) {
  // On a device the quiet list has no say; its switch alone decides.
  if (!KVUtil::IsEditor()) return IsDebug();
  const KVLog& my = Instance();
  return std::find(my.quiet.begin(), my.quiet.end(), my.Shown(category)) == my.quiet.end();
}

void KVLog::Write(Enum_Log category, int level, const std::string& text) {
  const KVLog& my = Instance();
  const Enum_Log shown = my.Shown(category);
  const bool isStrategy = shown == Enum_Log::Strategy_1 || shown == Enum_Log::Strategy_2;
  const std::string_view tag = EnumName(isStrategy ? Enum_Log::Strategy : shown);
  // The prefix is that of the innermost context, though the tag may come from another. With Push
  // outside and AutoEvent inside, the line is tagged Push but carries the prefix of AutoEvent.
  const std::string line =
      KVUtil::Concat(tag, ": ", my._contexts.empty() ? std::string() : my._contexts.back()->_prefix, text);
  // Asks for the category as given, not as shown, so a warning inside a context is still printed
  // as a warning.
  if (category == Enum_Log::Warning) return Log::Write(Log::Level::Warn, line);
  if (category == Enum_Log::Error) return Log::Write(Log::Level::Error, line);
  KVUText::Instance().SetText(tag, line, level, my._nodes.empty() ? std::string() : my._nodes.front()->_name);
  if (IsLog(category)) Log::Write(Log::Level::Info, line);
}

KVLog::Context::Context(Enum_Log shown, std::string prefix) : _shown(shown), _prefix(std::move(prefix)) {
  Instance()._contexts.push_back(this);
}
// Removes itself by address instead of taking the last entry, so contexts may end in any order.
KVLog::Context::~Context() { std::erase(Instance()._contexts, this); }
KVLog::Node::Node(std::string name) : _name(std::move(name)) { Instance()._nodes.push_back(this); }
KVLog::Node::~Node() { std::erase(Instance()._nodes, this); }
}  // namespace Korvo
