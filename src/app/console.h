// The developers' console, with completion of commands.
#pragma once

#include "ui/ui.h"

namespace ostravel {

// Registers the console's commands. The game has none; a developer's build adds some.
class CheatKeyView : public UI {
 public:
  struct Parameter {
    std::string type, name;  // "int", "amount"
  };
  struct MethodData {
    std::string name;
    List<Parameter> parameters;
    std::function<void(const List<Json>&)> call;
  };
  static List<MethodData> methods;
};

class CheatKeyUtil : public UI {
 public:
  static constexpr int LOG_MAX = 20;
  Ptr<CheatKeyView> m_cheatKeyView;
  Ptr<Text> m_list;
  Ptr<Input> m_inputField;
  Ptr<Node> m_autoCloseToggle;
  Ptr<Image> m_autoCloseMark;
  List<std::string> m_logList;  // successful commands, oldest first
  int m_logIndex = 0;

  static Ptr<CheatKeyUtil> GetInstance();
  void SetVisible(bool value);
  void UpdateTextList(const std::string& keyword);
  bool CallMethod(const std::string& value);
  void AddLog(const std::string& value);
  void SaveLog();
  void LoadLog();
  std::string GetLog(int index) const { return m_logList.Get(index); }

  void Wake() override;

 private:
  void OnReturn(const std::string& value);
};

}  // namespace ostravel
