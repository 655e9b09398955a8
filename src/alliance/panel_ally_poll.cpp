#include "alliance/panel_ally_poll.h"

#include <algorithm>
#include <utility>

#include "alliance/pages.h"
#include "alliance/panel_ally_member.h"
#include "engine/data/mapper.h"
#include "engine/data/text.h"
#include "net/api_alliance_work.h"
#include "services/common.h"
#include "services/punctuation.h"
#include "services/utilities.h"
#include "state/alliance_codes.h"
#include "state/alliance_records.h"
#include "state/data_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/link_text.h"
#include "ui/onlookers.h"
#include "ui/popup_message.h"
#include "ui/popup_text_input.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelAllyPoll, UI, lstPolls, lstAuth, panels)
FIELDS(NodeAllyPoll, Item, goExist, goNone, btnCreate, btnViewResult, btnVote, txtSubject,
       txtOptions, goOptions, txtTime, goChecks, btnChecks, barTime, txtProcessPeriod,
       txtPostingPeriod)
FIELDS(PopupCreatePoll, BackPopup, ifSubject, ifOptions, btnChecks, imgChecks, btnCreate)
FIELDS(PopupPollViewResult, BackPopup, txtSubject, txtContents, txtVotes, txtVoteRates, txtUnvote,
       txtUnvoteRate, lstDetail)
FIELDS(NodePollResultDetail, Item, txtNum, txtContet, lstMembers)

using Status = Consts::PollStatus;

namespace {

constexpr int kSlots = 5;
constexpr int kShortest = 3, kLongestSubject = 50, kLongestOption = 30;
constexpr int kTimes[] = {28800, 86400, 259200, 604800};

bool IsLengthBetween(const std::string& text, int shortest, int longest) {
  const int length = AlliancePage::Utf16Length(text);
  return length >= shortest && length <= longest;
}

std::string Share(int votes, int members) {
  return punctuation::Percent(members > 0 ? double(votes) * 100 / members : 0.0, "F1");
}

}  // namespace

// --- the page

void PanelAllyPoll::Start() {
  Listen("/alliance/poll/create", &PanelAllyPoll::ScrollToTopAndRefetch);
  lstAuth->Set(Table::allianceAuths());
  EveryFixedFrame(Handler(this, &PanelAllyPoll::RefetchIfPollDueForRemoval));
  WatchQuery(lstPolls->node(), [] { return APIService::AlliancePollList(); },
             &PanelAllyPoll::OnList, {"s/alliance/poll/new"});
}

// Polls are removed when their time has passed, which makes room for a new one.
void PanelAllyPoll::RefetchIfPollDueForRemoval() {
  for (const auto& poll : data)
    if (ending.FiresOnce(poll->postExpired)) return Refetch();
}

// Scrolls to the new poll, which is at the top.
void PanelAllyPoll::ScrollToTopAndRefetch() {
  lstPolls->ScrollToTop();
  Refetch();
}

void PanelAllyPoll::SetSub(int index) {
  if (index == submenuIdx) return;
  SetVisible(panels[submenuIdx], false);
  SetVisible(panels[submenuIdx = index], true);
}

void PanelAllyPoll::OnList(const JSONObject& json) {
  data = ReadList<Ref<AlliancePollData>>(json["polls"]);
  Render();
}

void PanelAllyPoll::Vote(const std::string& poll, int option) {
  Mutate([poll, option] { return APIService::AlliancePollVote(poll, option); },
         &PanelAllyPoll::UpdateVotedPoll, &PanelAllyPoll::Refetch);  // it may be over
}

void PanelAllyPoll::UpdateVotedPoll(const JSONObject& json) {
  auto poll = Read<AlliancePollData>(json["poll"]);
  if (!poll) return Refetch();
  for (auto& one : data)
    if (one->_id == poll->_id) one = poll;
  Render();
}

void PanelAllyPoll::Render() {
  while (data.Count() < kSlots) data.Add(Make<AlliancePollData>());
  lstPolls->Renew(data);
}

// --- a poll

void NodeAllyPoll::Start() {
  AddPopup<PopupCreatePoll>(btnCreate);
  AddClick(btnVote, &NodeAllyPoll::Vote);
  AddClick(btnViewResult, [this] {
    if (auto popup = Core::ui()->Open<PopupPollViewResult>()) popup->SetInfo(data->_id);
  });
  for (int i = 0; i < btnChecks.Count(); i++)
    for (auto& place : {btnChecks[i], goOptions[i]})
      AddClick(place, [this, i] { OnClickCheck(i); });
  GetComp<LinkText>(txtSubject->node());
  EveryFixedFrame(Handler(this, &NodeAllyPoll::RenderTime));
}

// Keeps the selected option when the list is refetched.
void NodeAllyPoll::SetData(const Ref<Record>& record) {
  auto poll = record.As<AlliancePollData>();
  if (!data || data->_id != poll->_id) selectedOption = -1;
  data = poll;
  Render();
}

bool NodeAllyPoll::HasVoted() const { return data->selectedOption >= 0; }

bool NodeAllyPoll::IsOver() const { return Data()->GetRemainSec(data->processExpired) <= 0; }

void NodeAllyPoll::Render() {
  const bool exists = data->status != Status::empty;
  SetVisible(goNone, !exists);
  SetVisible(goExist, exists);
  if (!exists) return;
  SetText(txtSubject, data->subject);
  for (int i = 0; i < goOptions.Count(); i++) {
    const bool shown = i < data->options.Count() && !data->options[i]->content.empty();
    SetVisible(goOptions[i], shown);
    if (shown) SetText(txtOptions[i], data->options[i]->content);
  }
  if (HasVoted()) selectedOption = data->selectedOption;
  ShowSelectedOption();
  auto period = [&](const char* key, Time end) {
    return punctuation::Labeled(Common::GetI2Text(key),
                                Format("UTC {0:yyyy-MM-dd}~{1:yyyy-MM-dd}", data->registered, end));
  };
  SetText(txtProcessPeriod, period("PROCESS", data->processExpired));
  SetText(txtPostingPeriod, period("POSTING", data->postExpired));
  RenderTime();
}

void NodeAllyPoll::ShowSelectedOption() {
  for (int i = 0; i < goChecks.Count(); i++) SetVisible(goChecks[i], i == selectedOption);
}

// After the end, everybody sees the result.
void NodeAllyPoll::RenderTime() {
  if (!data || data->status == Status::empty) return;
  SetVisible(btnVote, !HasVoted() && !IsOver());
  SetVisible(btnViewResult, HasVoted() || IsOver());
  const int64_t left = Data()->GetRemainSec(data->processExpired);
  SetText(txtTime, left > 0
                       ? Common::GetI2Text("remain_time") + Common::ConvertSecToTimeString(left)
                       : Common::GetI2Text("finished"));
  const bool runs = left > 0 && data->processTime > 0;
  barTime->SetValue(runs ? float(data->processTime - left) / float(data->processTime) : 1);
}

void NodeAllyPoll::OnClickCheck(int option) {
  if (HasVoted() || IsOver()) return;
  selectedOption = option;
  ShowSelectedOption();
}

void NodeAllyPoll::Vote() {
  if (selectedOption < 0) return TellPlayer("", Common::GetI2Text("alert_no_select_option"));
  node()->HereOrAbove<PanelAllyPoll>()->Vote(data->_id, selectedOption);
}

// --- a new poll

void PopupCreatePoll::Start() {
  Listen("s/alliance/own", &PopupCreatePoll::Hide);
  for (int i = 0; i < btnChecks.Count(); i++)
    AddClick(btnChecks[i], [this, i] {
      selectedTimeIdx = i;
      Render();
    });
  AddClick(btnCreate, &PopupCreatePoll::OnClickCreate);
  auto& fields = node()->GetOrAdd<InputFocus>()->inputs;
  fields = ifOptions;
  fields.Insert(0, ifSubject);
  const auto begun = std::exchange(AlliancePage::DraftFor("poll"), {});
  auto page = Core::ui()->Get<PanelAllyPoll>();
  // Empty places of the list have no subject, and neither has a new poll whose options are typed
  // first.
  const bool isThere = page && std::ranges::any_of(page->data, [&](const auto& poll) {
                         return !poll->subject.empty() && poll->subject == begun.Get(0);
                       });
  if (!begun.empty() && !isThere) {
    for (int i = 0; i < fields.Count(); i++) SetText(fields[i], begun[i]);
    selectedTimeIdx = std::stoi(begun.back());
  }
  Render();
}

void PopupCreatePoll::NoAniHide() {
  auto& draft = AlliancePage::DraftFor("poll");
  draft = {GetText(ifSubject)};
  for (const auto& field : ifOptions) draft.Add(GetText(field));
  draft.Add(std::to_string(selectedTimeIdx));
  BackPopup::NoAniHide();
}

void PopupCreatePoll::Render() {
  for (int i = 0; i < imgChecks.Count(); i++) SetVisible(imgChecks[i], i == selectedTimeIdx);
}

void PopupCreatePoll::OnClickCreate() {
  auto complain = [](const char* code) {
    TellPlayer("", Common::GetI2Text(std::string("error_") + code));
  };
  const std::string subject = GetText(ifSubject);
  if (!IsLengthBetween(subject, kShortest, kLongestSubject))
    return complain("invalid_poll_subject_length");
  if (StringUtil::AlertBanWord(subject)) return;
  List<std::string> options;
  for (auto& field : ifOptions) {
    const std::string option = GetText(field);
    if (option.empty()) continue;
    if (!IsLengthBetween(option, kShortest, kLongestOption))
      return complain("invalid_poll_content_length");
    if (StringUtil::AlertBanWord(option)) return;
    options.Add(option);
  }
  if (options.Count() < 2) return complain("invalid_poll_option_num");
  auto create = [subject, options, time = kTimes[selectedTimeIdx]] {
    return APIService::AlliancePollCreate(subject, options, time);
  };
  Mutate(create, &PopupCreatePoll::Close);
}

// After a lost reply, the refetched list shows whether the poll exists.
void PopupCreatePoll::OnResync() {
  if (GetText(ifSubject).empty()) return;
  Query(
      btnCreate, [] { return APIService::AlliancePollList(); }, &PopupCreatePoll::CloseIfPollListed,
      1);
}

void PopupCreatePoll::CloseIfPollListed(const JSONObject& json) {
  for (auto& poll : ReadList<Ref<AlliancePollData>>(json["polls"]))
    if (poll->subject == GetText(ifSubject)) return Close();
}

// --- the result

void PopupPollViewResult::Start() {
  Listen("s/alliance/own", &PopupPollViewResult::Hide);
  PollForChanges(this, &PopupPollViewResult::Refetch);
  WatchQuery(
      lstDetail->node(), [this] { return APIService::AlliancePoll(pollId); },
      &PopupPollViewResult::OnResult, {}, &PopupPollViewResult::Close);
}

void PopupPollViewResult::OnResult(const JSONObject& json) {
  data = Read<AlliancePollData>(json["poll"]);
  numMembers = json["numMembers"].Int();
  Render();
}

void PopupPollViewResult::Render() {
  if (!data) return;
  SetText(txtSubject, data->subject);
  auto options = data->options;
  std::stable_sort(options.begin(), options.end(),
                   [](const auto& a, const auto& b) { return a->numVote > b->numVote; });
  const std::string of = " / " + std::to_string(numMembers);
  int voted = 0;
  for (int i = 0; i < options.Count(); i++) {
    const auto& option = *options[i];
    voted += option.numVote;
    if (i >= txtContents.Count()) continue;
    SetText(txtContents[i], std::to_string(option.idx) + ". " + option.content);
    SetText(txtVotes[i], std::to_string(option.numVote) + of);
    SetText(txtVoteRates[i], Share(option.numVote, numMembers));
    if (i > 0) continue;
    for (auto& text : {txtContents[0], txtVotes[0], txtVoteRates[0]}) SetTextColor(text, 0x00FF00);
  }
  const int unvoted = std::max(0, numMembers - voted);  // members may have left since
  SetText(txtUnvote, std::to_string(unvoted) + of);
  SetText(txtUnvoteRate, Share(unvoted, numMembers));
  lstDetail->Renew(options);
}

// Two members in each line.
void NodePollResultDetail::Render() {
  const int count = data->members.Count(), lines = (count + 1) / 2;
  node()->GetOrAdd<LayoutItem>()->preferred.y = float((count > 0 ? 75 : 55) + 110 * lines - 10);
  if (listView) listView->content->Get<Layout>()->MarkDirty();
  SetText(txtNum, std::to_string(data->idx));
  SetText(txtContet, data->content);
  lstMembers->Set(data->members);
}

}  // namespace ostravel
