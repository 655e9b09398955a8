#include "app/console.h"

#include <charconv>
#include <map>
#include <sstream>

#include "engine/core/settings.h"
#include "engine/data/text.h"
#include "services/core.h"
#include "state/resource_manager.h"

namespace ostravel {
namespace {

List<std::string> SplitWords(const std::string& text) {
  std::istringstream in(text);
  List<std::string> words;
  for (std::string word; in >> word;) words.Add(word);
  return words;
}

std::string ToLower(std::string text) {
  for (char& c : text) c = char(std::tolower(uint8_t(c)));
  return text;
}

template <class Number>
Json ReadNumberOrNull(const std::string& text) {
  Number number = 0;
  const char* end = text.data() + text.size();
  const auto read = std::from_chars(text.data(), end, number);
  if (read.ec != std::errc() || read.ptr != end) return Json();
  if constexpr (std::is_floating_point_v<Number>)
    return double(number);
  else if constexpr (std::is_signed_v<Number>)
    return int64_t(number);
  else
    return uint64_t(number);
}

Json ReadBoolOrNull(const std::string& text) {
  const std::string value = ToLower(text);
  return value == "true" ? Json(true) : value == "false" ? Json(false) : Json();
}

Json SingleCharacterOrNull(const std::string& text) {
  return CharacterCount(text) == 1 ? Json(text) : Json();
}

Json KeepAsText(const std::string& text) { return text; }

// Null if the text isn't a value of that type. "int?" is read as "int".
Json ParseArgument(std::string type, const std::string& text) {
  static const std::map<std::string, Json (*)(const std::string&)> readers{
      {"byte", ReadNumberOrNull<uint8_t>},
      {"sbyte", ReadNumberOrNull<int8_t>},
      {"short", ReadNumberOrNull<int16_t>},
      {"ushort", ReadNumberOrNull<uint16_t>},
      {"int", ReadNumberOrNull<int32_t>},
      {"uint", ReadNumberOrNull<uint32_t>},
      {"long", ReadNumberOrNull<int64_t>},
      {"ulong", ReadNumberOrNull<uint64_t>},
      {"float", ReadNumberOrNull<float>},
      {"double", ReadNumberOrNull<double>},
      {"decimal", ReadNumberOrNull<double>},
      {"bool", ReadBoolOrNull},
      {"char", SingleCharacterOrNull},
      {"string", KeepAsText},
      {"object", KeepAsText}};
  if (type.ends_with('?')) type.pop_back();
  const auto reader = readers.find(type);
  return reader == readers.end() ? Json() : reader->second(text);
}

}  // namespace

FIELDS(CheatKeyView, UI)
FIELDS(CheatKeyUtil, UI, m_cheatKeyView, m_list, m_inputField, m_autoCloseToggle, m_autoCloseMark)

List<CheatKeyView::MethodData> CheatKeyView::methods;

Ptr<CheatKeyUtil> CheatKeyUtil::GetInstance() {
  if (auto there = Find<CheatKeyUtil>()) return there;
  return Core::res()->Instant("CheatKeyUtil", Ptr<Node>())->Get<CheatKeyUtil>();
}

void CheatKeyUtil::Wake() {
  node()->KeepRootAcrossScenes();
  m_inputField->OnChange.Add(
      Callback<std::string>(this, [this](std::string typed) { UpdateTextList(typed); }));
  m_inputField->OnReturn.Add(
      Callback<std::string>(this, [this](std::string typed) { OnReturn(typed); }));
  UI::SetVisible(m_autoCloseMark, settings::GetInt("cheat_key_auto_close") != 0);
  AddClick(m_autoCloseToggle, [this] {
    bool on = !m_autoCloseMark->node()->active();
    UI::SetVisible(m_autoCloseMark, on);
    settings::SetInt("cheat_key_auto_close", on);
    m_inputField->Focus();
  });
  LoadLog();
}

void CheatKeyUtil::SetVisible(bool value) {
  UI::SetVisible(m_cheatKeyView, value);
  SetText(m_list, "");
  if (!value) return;
  SetText(m_inputField, "");
  m_inputField->Focus();
  m_logIndex = 0;
}

void CheatKeyUtil::UpdateTextList(const std::string& keyword) {
  const List<std::string> words = SplitWords(ToLower(keyword));
  std::string lines;
  for (const auto& method : CheatKeyView::methods) {
    const std::string name = ToLower(method.name);
    bool fits = words.Count() == 1 && name.find(words[0]) != std::string::npos;
    if (words.empty() || (!fits && name != words[0])) continue;
    std::string parameters;
    for (const auto& [type, called] : method.parameters)
      parameters += (parameters.empty() ? "" : ", ") + type + " " + called;
    lines += method.name + (parameters.empty() ? "" : "(" + parameters + ")") + "\n";
  }
  SetText(m_list, lines);
}

bool CheatKeyUtil::CallMethod(const std::string& value) {
  List<std::string> words = SplitWords(value);
  if (words.empty()) return false;
  for (const auto& method : CheatKeyView::methods) {
    if (ToLower(method.name) != ToLower(words[0])) continue;
    if (method.parameters.Count() != words.Count() - 1) continue;
    List<Json> arguments;
    for (int i = 0; i < method.parameters.Count(); i++) {
      arguments.Add(ParseArgument(method.parameters[i].type, words[i + 1]));
      if (arguments[i].IsNone()) return false;
    }
    method.call(arguments);
    return true;
  }
  return false;
}

void CheatKeyUtil::OnReturn(const std::string& value) {
  if (!m_cheatKeyView->node()->active() || !CallMethod(value)) return;
  AddLog(value);
  SaveLog();
  if (settings::GetInt("cheat_key_auto_close") != 0) return SetVisible(false);
  m_inputField->Focus();  // for the next command
}

void CheatKeyUtil::AddLog(const std::string& value) {
  auto same = std::find_if(m_logList.begin(), m_logList.end(), [&](const std::string& old) {
    return old.find(value) != std::string::npos;
  });
  if (same != m_logList.end()) m_logList.erase(same);
  m_logList.Add(value);
  if (m_logList.Count() > LOG_MAX) m_logList.RemoveAt(0);
}

void CheatKeyUtil::SaveLog() {
  settings::SetInt("network_test_log_count", m_logList.Count());
  for (int i = 0; i < m_logList.Count(); i++)
    settings::SetText("network_test_log_" + std::to_string(i), m_logList[i]);
}

void CheatKeyUtil::LoadLog() {
  m_logList.clear();
  int count = std::min(int(settings::GetInt("network_test_log_count")), LOG_MAX);
  for (int i = 0; i < count; i++)
    m_logList.Add(settings::GetText("network_test_log_" + std::to_string(i)));
}

}  // namespace ostravel
