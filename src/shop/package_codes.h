// Codes of packages.
#pragma once

namespace ostravel::Consts {

struct PkgCode {
  static constexpr int crystal_30days = 80300101, halloween = 80800601, christmas = 80801601,
                       happyNewYear = 80802001, blackFriday = 80802301, anniversary = 80802201,
                       anniversary_3 = 80802501, valentines_day = 80802401,
                       aegisProtection = 80802601, aegisProtection_2 = 80802602,
                       valentine_day = 80803301, treasureHunt_platinum = 80802701;
};

struct PkgType {
  static constexpr int crystal = 9, daily = 2, subscription = 3, growth = 4, today = 5, vip = 6,
                       _event = 7, popup = 8, premium = 10, treasureHunt = 11, nft = 12,
                       blueCrystal = 13, limited = 15;
};

struct KingdomPackageStatus {
  static constexpr int normal = 0, buying = 1, verified = 2;
};

}  // namespace ostravel::Consts
