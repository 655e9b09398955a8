// The server's time: the last known one, plus the time that has passed since.
#include "engine/core/settings.h"
#include "engine/core/wall_clock.h"
#include "engine/data/text.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/quest_state.h"

namespace ostravel {
namespace {

// Truncates, also below zero.
int64_t Truncate(double seconds) { return int64_t(seconds); }

}  // namespace

void DataManager::InitServerTime(const std::string& dbServerTime) {
  auto time = ParseTime(dbServerTime);
  if (!time) return;
  mServerDateTime = *time;
  mStartDateTime = clock::Monotonic();
}

void DataManager::CorrectServerTimeIfWrong(const std::string& dbServerTime, double requestSeconds) {
  auto time = ParseTime(dbServerTime);
  const double age = time && mServerDateTime ? GetServerTime() - *time : -1;
  if (age < 0 || age > requestSeconds) InitServerTime(dbServerTime);
}

Time DataManager::GetServerTime() const {
  // In whole milliseconds, since seconds with fractions would lose one now and then.
  if (!mServerDateTime) return clock::Wall();
  return {mServerDateTime.ms + clock::Monotonic().ms - mStartDateTime.ms};
}

double DataManager::GetTimeFromStart() const { return clock::Monotonic() - mStartDateTime; }

int64_t DataManager::GetRemainSec(Time endTime) const {
  return Truncate(endTime - GetServerTime()) + 1;
}

int64_t DataManager::GetRemainSec(const std::string& dateTime) const {
  return Truncate(ParseTime(dateTime).value_or(Time()) - GetServerTime());
}

float DataManager::GetRemainMS(Time endTime) const { return float(endTime - GetServerTime()); }

int64_t DataManager::GetFlowSec(Time startTime) const {
  return Truncate(GetServerTime() - startTime);
}

int64_t DataManager::GetFlowSec(const std::string& startTime) const {
  return GetFlowSec(ParseTime(startTime).value_or(Time()));
}

float DataManager::GetFlowMs(Time startTime) const { return float(GetServerTime() - startTime); }

// Uses the server's day: the device's clock may be hours wrong, and would show free chests too
// early.
void DataManager::NewDay() {
  newDayCheckTime = GetServerTime();
  settings::SetText("newDay", IsoTime(newDayCheckTime));
  SessionState<QuestState>()->dailyQuest = nullptr;
  auto free = kingdom ? kingdom->freeChest : nullptr;
  if (free && free->silver) free->silver->num = 0;
}

void DataManager::StartNewDayIfDue() {
  constexpr int64_t kDay = 24 * 3600 * 1000;
  if (GetServerTime().ms / kDay != newDayCheckTime.ms / kDay) NewDay();
}

}  // namespace ostravel
