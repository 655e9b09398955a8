// What the effects still lack: each body moves to a file of its own when it is drawn.
#include "puzzle/effects.h"

namespace ostravel {

void effects::Burst(const Ptr<SweetItem>&) {}
void effects::Stripe(const Ptr<Square>&, bool, int) {}
void effects::Explosion(const Ptr<Square>&) {}
void effects::Lightning(const Ptr<Square>&, const Ptr<Square>&) {}
void effects::Score(const Ptr<Square>&, int64_t, int) {}
void effects::Wings(const Ptr<SweetItem>&, const Ptr<Square>&, float) {}
void effects::Boost(const Ptr<Square>&, bool) {}
void effects::Trail(Vec3, const Ptr<Square>&, float) {}

}  // namespace ostravel
