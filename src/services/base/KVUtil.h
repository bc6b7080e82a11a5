#pragma once
#include <fmt/format.h>

#include <functional>
#include <span>

#include "engine/Fields.h"
#include "engine/Task.h"
#include "services/base/Table.h"

namespace Korvo {
struct KVSKeySValueModel {
  std::string key, value;
  FIELDS(key, value)
};

// Small things that all services need: texts, numbers out of texts that others wrote, and the one form in which
// tables leave the game.
class KVUtil {
 public:
  static bool IsEditor();  // there is no device: see Channel::hasNativeSide

  // ---- texts
  template <class... A>
  static std::string Concat(const A&... parts) {
    std::string text;
    ((text += fmt::format("{}", parts)), ...);
    return text;
  }
  static std::string ConcatKey(std::initializer_list<std::string_view> parts);  // "a_b_c"
  static std::vector<std::string> GetStringBySplit(std::string_view text, char symbol, std::size_t most);
  static std::string GetRandomStr(std::string_view value);  // one of "a|b|c"

  // ---- numbers. What is none is 0; those with a second line say so in the log.
  static int ParseInt(std::string_view text);
  static double ParseDouble(std::string_view text);
  static std::int64_t ParseLong(std::string_view text);
  static float ParseFloat(std::string_view text);
  static double GetFloatBy2Decimal(double value);  // the rest is cut off
  static float GetFloatToTruncateString(std::string_view input, int decimalPlaces);
  static int GetRandomRange(int min, int max);  // both ends included

  // ---- JSON. Every number and flag travels as a text; a text that is an object or a list already is put in as it is.
  static std::string GetJsonByHashtable(const Table& table);
  static std::string GetJsonByHashtable(std::span<const Table> tables);
  static std::string GetJsonByList(std::span<const KVSKeySValueModel> list);  // one object

  // Sets a text or number of a record by name; answers what it is now, nothing if that does not fit.
  static std::optional<std::string> Amend(const FieldRef& field, std::string_view value);

  static Task<> IE_DelayTimeFunc(double seconds, std::function<void()> action);  // of game time
  static Task<> IE_RealtimeFunc(double seconds, std::function<void()> action);
};
}  // namespace Korvo
