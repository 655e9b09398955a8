#include "state/table_util.h"

#include "engine/data/mapper.h"
#include "engine/data/text.h"

namespace ostravel {
namespace {

// A list is one cell, with values separated by commas.
std::string CellText(const Json& value) {
  if (!value.IsArray()) return value.Str();
  List<std::string> parts;
  value.Each([&](const std::string&, const Json& one) { parts.Add(one.Str()); });
  return Join(parts, ",");
}

}  // namespace

void TableUtil::Parse(const std::string& text, const Class& type,
                      const std::function<void*()>& add) {
  const List<std::string> lines = Split(text, '\n'), headers = Split(lines[0], '\t');
  for (int i = 1; i < lines.Count(); i++) {
    if (lines[i].empty()) continue;
    void* row = add();
    const List<std::string> cells = Split(lines[i], '\t');
    for (const Field* field : type.AllFields()) {
      int at = GetIndex(headers, std::string(field->name));
      if (at >= 0 && !cells.Get(at).empty()) ReadText(cells[at], *field->type, field->In(row));
    }
  }
}

std::string TableUtil::Print(const Class& type, const List<const void*>& records) {
  List<std::string> names, lines;
  for (const Field* field : type.AllFields()) names.Add(std::string(field->name));
  for (const void* record : records) {
    List<std::string> cells;
    for (const Field* field : type.AllFields())
      cells.Add(CellText(WriteValue(*field->type, field->In(record))));
    lines.Add(Join(cells, "\t"));
  }
  return Join(names, "\t") + "\n" + Join(lines, "\n");
}

List<int> TableUtil::GetIntArray(const std::string& value) {
  List<int> numbers;
  for (const auto& part : Split(value, ',')) numbers.Add(Json(part).Int());
  return numbers;
}

int TableUtil::GetIndex(const List<std::string>& headers, const std::string& name) {
  return headers.IndexOf(name);
}

}  // namespace ostravel
