// A row for a title that the king gives, with its bonuses and its holder.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class NodeProfileImg;

class NodeTitle : public ItemOf<ShrineTitleData> {
 public:
  Ptr<ListView> lstItems;
  Ptr<Image> imgBG, imgIcon;
  Ptr<NodeProfileImg> nodeProfileImg;
  Ptr<Text> txtVacancy, txtName, txtTitle;
  Ptr<Node> panelBottom, btnAppoint;

  void Start() override;
  void Render() override;

  static std::string TitleInCapitals(int titleCode);
  static void ShowAbilities(const Ptr<ListView>& list, const ShrineTitleData& title);

 private:
  void ConfirmAppointment();
};

}  // namespace ostravel
