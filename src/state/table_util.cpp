#include "state/table_util.h"

#include "engine/data/mapper.h"

namespace ostravel {
namespace {

List<std::string> Split(const std::string& text, char separator) {
  List<std::string> parts{""};
  for (char c : text)
    if (c == separator)
      parts.Add("");
    else
      parts.back() += c;
  return parts;
}

std::string Joined(const List<std::string>& parts, const char* separator) {
  std::string text;
  for (int i = 0; i < parts.Count(); i++) text += (i ? separator : "") + parts[i];
  return text;
}

// A list stands in one cell, its values separated by commas.
std::string CellText(const Json& value) {
  if (!value.IsArray()) return value.Str();
  List<std::string> parts;
  value.Each([&](const std::string&, const Json& one) { parts.Add(one.Str()); });
  return Joined(parts, ",");
}

}  // namespace

void TableUtil::Parse(const std::string& text, const Class& type,
                      const std::function<void*()>& add) {
  const List<std::string> lines = Split(text, '\n'), headers = Split(lines[0], '\t');
  for (int i = 1; i < lines.Count(); i++) {
    if (lines[i].empty()) continue;
    void* row = add();
    const List<std::string> cells = Split(lines[i], '\t');
    for (const Field* field : type.All()) {
      int at = GetIndex(headers, std::string(field->name));
      if (at >= 0 && !cells.Get(at).empty()) ReadText(cells[at], *field->type, field->In(row));
    }
  }
}

std::string TableUtil::Print(const Class& type, const List<const void*>& records) {
  List<std::string> names, lines;
  for (const Field* field : type.All()) names.Add(std::string(field->name));
  for (const void* record : records) {
    List<std::string> cells;
    for (const Field* field : type.All())
      cells.Add(CellText(WriteValue(*field->type, field->In(record))));
    lines.Add(Joined(cells, "\t"));
  }
  return Joined(names, "\t") + "\n" + Joined(lines, "\n");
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
