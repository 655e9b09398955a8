// The bonuses of a dragon's parts, and its further bonuses.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class NodeDragoAbility : public Item {
 public:
  Ptr<Image> imgParts, imgFrame;
  Ptr<Text> txtTitle, txtValue;
  Ptr<Node> imgLine;
  Ref<DragoPartsData> partsData;

  void SetData(const Ref<Record>& record) override;
  Ref<Record> GetData() const override;
  void Render() override;
};

class NodeDragoBonus : public Item {
 public:
  Ptr<Text> txtTitle, txtValue;
  Ref<Abilities> ability;

  void SetData(const Ref<Record>& record) override;
  Ref<Record> GetData() const override;
  void Render() override;
};

class PanelDragoInfo : public UI {
 public:
  Ptr<ListView> lstAbility, lstBonus;
  Ref<DragoData> dragoData;

  void SetData(const Ref<DragoData>& data);
  void Render() override;
};

}  // namespace ostravel
