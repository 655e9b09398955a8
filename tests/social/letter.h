// Opens letters, with a server that only records requests:
//
//   Open(R"({"type": 21, "subject": {...}, "param": [{"type": 4, "my": 0, ...}]})");
//   auto kingdoms = Part<PanelMailKingdom>();
#pragma once

#include "engine/data/mapper.h"
#include "harness/stage.h"
#include "social/panel_mail_main.h"
#include "state/data_manager.h"

namespace ostravel {

struct Letter : Stage {
  std::shared_ptr<harness::SilentServer> server = std::make_shared<harness::SilentServer>();
  Ptr<PanelMailMain> letter;

  Letter();
  ~Letter() override;

  template <class T>
  static Ref<T> A(const std::string& json) {
    return Read<T>(Json::Parse(json));
  }
  static void Rules(const std::string& json);  // rows for the tables
  static void Reply(const std::string& path, const std::string& json);
  std::string Asked();  // paths of the requests since the last call

  // Shows a letter from the server's record.
  void Open(const std::string& json, bool translated = false, bool shared = false);
  // The first part of this class in the letter, or null.
  template <class T>
  Ptr<T> Part() const {
    return letter->node()->HereOrBelow<T>();
  }
  static std::string Says(const Ptr<Text>& text) { return UI::GetText(text); }
};

}  // namespace ostravel
