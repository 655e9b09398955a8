#include "state/field_codes.h"

#include <initializer_list>

namespace ostravel {
namespace {

struct Span {
  int from, to;
  Span(int one) : from(one), to(one) {}
  Span(int from, int to) : from(from), to(to) {}
};

bool IsBetween(int code, std::initializer_list<Span> spans) {
  for (const Span& s : spans)
    if (code >= s.from && code <= s.to) return true;
  return false;
}

}  // namespace

namespace Consts {

bool FoCode::IsKingdom(int code) { return code == 20300101; }
bool FoCode::IsResource(int code) {
  return IsBetween(code, {{20100101, 20100106}, {20800101, 20800105}, {20700601, 20700605}});
}
bool FoCode::IsAllianceResource(int code) { return IsBetween(code, {{20100107, 20100111}}); }
bool FoCode::IsMonster(int code) {
  return IsBetween(code, {{20200100, 20200299}, {20800400, 20800599}, {20700400, 20700599}});
}
bool FoCode::IsRareMonster(int code) {
  return IsBetween(code, {{20200201, 20200207}, {20700501, 20700506}, {20800501, 20800505}});
}
bool FoCode::IsMagdar(int code) { return code == 20200205; }
bool FoCode::IsSummon(int code) { return IsBetween(code, {{20200202, 20200205}}); }
bool FoCode::IsMonsterFortress(int code) { return code == 20100201; }
bool FoCode::IsParliament(int code) { return code == 20400101; }
bool FoCode::IsShrine(int code) {
  return IsBetween(code, {{20400201, 20400401}, {20800201, 20800203}});
}
bool FoCode::IsShrine1(int code) { return IsBetween(code, {20400201, 20800202}); }
bool FoCode::IsShrine2(int code) { return IsBetween(code, {20400301, 20800203}); }
bool FoCode::IsShrine3(int code) { return code == 20400401; }
bool FoCode::IsCvCGate(int code) { return IsBetween(code, {{20700101, 20700105}}); }
bool FoCode::IsCvCFortress(int code) { return IsBetween(code, {20700201, 20700202}); }
bool FoCode::IsCVCAncientTemple(int code) { return code == 20700301; }
bool FoCode::IsCharm(int code) { return IsBetween(code, {{20500101, 20500104}}); }
bool FoCode::IsAllianceBuilding(int code) { return IsBetween(code, {{20600101, 20600103}}); }
bool FoCode::IsAllianceBuilding1(int code) { return code == 20600101; }
bool FoCode::IsAllianceBuilding2(int code) { return code == 20600102; }
bool FoCode::IsAllianceBuilding3(int code) { return code == 20600103; }
bool FoCode::IsBFObject(int code) { return IsBetween(code, {{20800201, 20800302}}); }
bool FoCode::IsBFShrine(int code) { return IsBetween(code, {{20800201, 20800203}}); }
bool FoCode::IsBFShrine1(int code) { return IsBetween(code, {20800201, 20700301}); }
bool FoCode::IsBFShrine2(int code) { return code == 20800202; }
bool FoCode::IsBFShrine3(int code) { return code == 20800203; }
bool FoCode::IsBFBuilding(int code) { return IsBetween(code, {20800301, 20800302}); }
bool FoCode::IsBFBuilding1(int code) { return code == 20800301; }
bool FoCode::IsBFBuilding2(int code) { return code == 20800302; }

}  // namespace Consts
}  // namespace ostravel
