// The grid of plots on the world map, and texts about a plot.
#pragma once

#include "engine/draw/text.h"
#include "state/land_records.h"

namespace ostravel {

struct Lands {
  static constexpr int SIDE = 256, COUNT = SIDE * SIDE, FIRST = 100000;
  static constexpr float ON_MAP = 32;  // units for a plot, in the window of the whole world

  static bool IsValid(int column, int row) {
    return column >= 0 && row >= 0 && column < SIDE && row < SIDE;
  }
  static bool IsHomeWorldInView();  // only the plots of the player's home world are known
  static int IdOf(int column, int row) { return FIRST + column + SIDE * row; }
  static int IndexOf(int64_t id) {
    return id >= FIRST && id < FIRST + COUNT ? int(id) - FIRST : -1;
  }
  static int ColumnOf(int id) { return IndexOf(id) % SIDE; }
  static int RowOf(int id) { return IndexOf(id) / SIDE; }

  // --- texts
  static std::string Line(const std::string& labelKey,
                          const std::string& value);  // "Owner: 0x5f8a1c..."
  static std::string Line(const std::string& labelKey, int64_t number);
  static std::string OwnerLine(const LandInfoData& land);
  static std::string OsvaText(float amount, bool unit = true);  // two decimals
  static std::string DaiText(float amount, int decimals);
  static std::string Picture(int devRank);
  static std::string Number(int id) { return "#" + std::to_string(id); }
  static void Show(const List<Ptr<Text>>& texts, const List<uint64_t>& resources);
  static List<uint64_t> Sum(const List<Ref<LandInfoData>>& lands);  // of stored resources
  static bool IsAnyPositive(const List<uint64_t>& amounts);

  // Pushes and replies that may change the player's plots.
  static const List<std::string> CHANGES;
};

}  // namespace ostravel
