#include "ui/cloud_cover.h"

#include "engine/draw/ahead.h"
#include "engine/draw/screen.h"
#include "services/core.h"
#include "services/scene_pictures.h"
#include "state/resource_manager.h"
#include "ui/obj_spine_ani.h"

namespace ostravel {

FIELDS(CloudCover, UI, cloud)

namespace {

Ptr<CloudCover> cover;

}  // namespace

void CloudCover::FitToScreen(const Ptr<objSpineAni>& cloud) {
  constexpr float kHeight = 1850;  // height that the clouds cover
  cloud->node()->SetScale(std::max(1.f, Screen::Units().y / kHeight));
}

float CloudCover::PlayClose(const Ptr<objSpineAni>& cloud) {
  constexpr float kSpeed = 3;
  FitToScreen(cloud);
  cloud->SetSpeed(kSpeed);
  return cloud->PlayAnimation("enter", Handler()) / kSpeed;
}

bool CloudCover::IsShown() { return bool(cover); }

void CloudCover::Close(Handler closed) {
  if (cover) return;
  cover = Core::res()->Instant<CloudCover>(Ptr<Node>());
  cover->node()->KeepRootAcrossScenes();
  ahead::HoldLastFrameUntilDecoded();  // shows the clouds only with all their pictures
  cover->Run(cover->Cover(std::move(closed)));
}

Sequence CloudCover::Cover(Handler closed) {
  const float length = PlayClose(cloud);
  co_await Seconds(length);
  // Waits until the clouds hide the old scene, even if their pictures had to be decoded again.
  std::function<bool()> whole = scene_pictures::DecodedOrTimeout();
  co_await Until(whole);
  co_await NextFrame();
  if (cover == this) closed();
}

void CloudCover::PlayOpen() {
  if (!cover) return;
  const Ptr<CloudCover> parting = std::exchange(cover, nullptr);
  parting->cloud->SetSpeed(1);
  parting->cloud->PlayAnimation("end",
                                Handler(parting.get(), [parting] { parting->node()->Destroy(); }));
}

bool CloudCover::Remove() {
  if (!cover) return false;
  std::exchange(cover, nullptr)->node()->Destroy();
  return true;
}

}  // namespace ostravel
