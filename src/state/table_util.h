// Reads and writes records as tab-separated text: a line of column names, then a line for each
// record.
#pragma once

#include "state/forward.h"

namespace ostravel {

class TableUtil {
 public:
  // Unknown columns are ignored; fields without a column keep their default.
  template <class T>
  static List<Ref<T>> Parse(const std::string& text) {
    List<Ref<T>> rows;
    Parse(text, ClassOf<T>(), [&] {
      rows.Add(Make<T>());
      return rows.back().get();
    });
    return rows;
  }
  template <class T>
  static std::string Print(const List<Ref<T>>& rows) {
    List<const void*> records;
    for (const auto& row : rows) records.Add(row.get());
    return Print(ClassOf<T>(), records);
  }

  static List<int> GetIntArray(const std::string& value);  // "1,2,3"
  static int GetIndex(const List<std::string>& headers, const std::string& name);

 private:
  static void Parse(const std::string& text, const Class& type, const std::function<void*()>& add);
  static std::string Print(const Class& type, const List<const void*>& records);
};

}  // namespace ostravel
