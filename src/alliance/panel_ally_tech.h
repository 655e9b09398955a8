// The alliance's research: its trees, and the player's remaining donations.
#pragma once

#include "alliance/popup_alliance.h"
#include "state/expiry.h"

namespace ostravel {

// The player's donations: today's points, how many are left, and when there is one more.
struct Donations {
  static constexpr int kMost = 20, kSeconds = 1200, kGoal = 10000;
  int today = 0, left = 0;
  Time since;  // start of the wait for the next donation

  template <class T>
  explicit Donations(const T& reply)
      : today(reply.todayRP), left(reply.numDonation), since(reply.lastDonationCheckTime) {}
  void Show(const Ptr<Slider>& points, const Ptr<Text>& pointsText, const Ptr<Slider>& count,
            const Ptr<Text>& countText) const;
  void ShowTimeToOneMore(const Ptr<Slider>& bar, const Ptr<Text>& text) const;
  // True once, when there is one more donation, the running research has ended, or a new day has
  // begun.
  bool FiresOnceOnRefillOrResearchEnd(Expiry& ending, const Ref<TaskData>& research) const;
};

class PanelAllyTech : public UI, public ISubPanel {
 public:
  Ptr<Slider> slPoint, slCount, slTime;
  Ptr<Text> txtPoint, txtCount, txtTime;
  List<Ptr<Node>> objResearchGroup, traContent;  // a tree for each entry of the menu
  Ptr<Node> objRecommend;
  int submenuIdx = 0;
  Ref<AllianceResearchList> mData;
  bool mInit = false;  // the trees have been created
  Expiry ending;

  void SetSub(int index) override;
  void Start() override;
  void Render() override;

 private:
  void OnList();
  void UpdateCells();
  void MarkAndScrollToRecommended();
  bool SwitchToRecommendedTreeIfWanted();
  void CountDownDonationThenRefetch();
};

}  // namespace ostravel
