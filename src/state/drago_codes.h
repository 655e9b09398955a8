// Codes of dragons.
#pragma once

namespace ostravel::Consts {

struct DragoStatus {
  static constexpr int egg = 0, drago = 2;
};

struct DragoParts {
  static constexpr int horn = 0, eye = 1, head = 2, body = 3, wing = 4, leg = 5, tail = 6;
};

struct DragoPartsGrade {
  static constexpr int normal = 1, legendery = 2;
};

struct DragoAttribute {
  static constexpr int fire = 0, aqua = 1, light = 2, terra = 3, dark = 4;
};

struct DragoLairStatus {
  static constexpr int none = 0, joined = 1, defense = 2, march = 3, mint = 4;
};

struct DragoRentStatus {
  static constexpr int none = 0, rent = 1;
};

struct DragoNetwork {
  static constexpr int eth = 0, polygon = 1;
};

}  // namespace ostravel::Consts
