// Explanations beside what was tapped.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PanelTooltip : public Over {
 public:
  void SetInfo(const Ptr<Node>& go, const std::string& title, const std::string& icon,
               const List<std::string>& texts);
};

class PanelDescTooltip : public Over {
 public:
  void SetInfo(const Ptr<Node>& go, const std::string& title, const std::string& desc);
};

class PanelDescTooltip2 : public Over {
 public:
  void SetInfo(const Ptr<Node>& go, const std::string& desc);
};

class PanelTextTooltip : public Over {
 public:
  void SetInfo(const Ptr<Node>& go, const std::string& text);
};

}  // namespace ostravel
