// Loads pictures from the web when their place is in view, or nearly: a ranking has a hundred
// portraits and shows six.
#include "ui/web_pictures.h"

#include "engine/core/loop.h"
#include "engine/draw/scene.h"
#include "net/web_manager.h"
#include "services/connect.h"
#include "services/core.h"
#include "state/resource_manager.h"
#include "ui/ui.h"

namespace ostravel {
namespace {

// The picture that an image is waiting for. It is dropped if the image gets another one meanwhile.
struct Wish {
  Ptr<Image> image;
  std::string address;
  Ref<Sprite> before;
  bool late = false;

  bool Counts(const Ref<Sprite>& picture) const {
    return image && !late && (image->sprite() == before || image->sprite() == picture);
  }
};
std::vector<std::weak_ptr<Wish>> wishes;

void CancelLoads(const Ptr<Image>& image, const std::string& but = "") {
  std::erase_if(wishes, [](const auto& wish) { return wish.expired(); });
  for (const auto& known : wishes)
    if (auto wish = known.lock(); wish->image == image && (but.empty() || wish->address != but))
      wish->late = true;
}

std::shared_ptr<Wish> AddPendingPicture(const Ptr<Image>& image, const std::string& address) {
  auto wish = std::make_shared<Wish>(Wish{image, address, image->sprite()});
  wishes.push_back(wish);
  return wish;
}

// Pictures whose places haven't been in view yet, with the functions that load them.
std::vector<std::pair<std::shared_ptr<Wish>, std::function<void()>>> waiting;

void LoadWhenVisible(const std::shared_ptr<Wish>& wish, const std::function<void()>& ask) {
  std::erase_if(waiting, [&](const auto& one) {
    return one.first->image == wish->image && one.first->address == wish->address;
  });
  waiting.emplace_back(wish, ask);
}

void LoadVisible() {
  for (auto& [wish, ask] : std::exchange(waiting, {})) {
    if (!wish->Counts(wish->before)) continue;
    if (scene::IsNear(wish->image->node()))
      Guarded("picture", ask);
    else
      waiting.emplace_back(wish, ask);
  }
}

const bool hooked = (loop::On(Phase::kLayout, "pictures from the web", LoadVisible, 200), true);

// Players and alliances change their pictures under the same address, so a picture is loaded again
// after some minutes.
constexpr double kFresh = 300;  // seconds
constexpr int kLongest = 512;   // largest side that is shown
struct Loaded {
  const Sprite* picture;
  double time;
};
std::map<std::string, Loaded> loaded;

// The picture loaded from this address, unless the player has chosen another one meanwhile.
Ref<Sprite> CachedPicture(const std::string& url) {
  auto it = loaded.find(url);
  auto picture = Core::res()->urls.Get(url);
  return it != loaded.end() && it->second.picture == picture.get() ? picture : nullptr;
}

// Keeps pictures in memory while they are shown, and some others, too.
void CachePicture(const std::string& url, const Ref<Texture>& texture) {
  constexpr int64_t kSpare = 2048 * 2048;  // pixels
  static std::vector<std::string> known;   // oldest first
  auto& urls = Core::res()->urls;
  urls[url] = Sprite::Whole(texture, url);
  loaded[url] = {urls[url].get(), clock::RealNow()};
  std::erase(known, url);
  known.push_back(url);
  int64_t spare = 0;
  for (size_t i = known.size(); i-- > 0;) {
    auto it = urls.find(known[i]);
    const bool there = it != urls.end();
    if (there && it->second->refs > 1) continue;
    if (there) spare += int64_t(it->second->w) * it->second->h;
    if (there && spare <= kSpare) continue;
    if (there) urls.erase(it);
    loaded.erase(known[i]);
    known.erase(known.begin() + long(i));
  }
}

// Addresses that failed, with the time, so that they aren't tried all the time.
std::map<std::string, double> fruitless;
constexpr double kRest = 60;  // seconds

bool HasFailedRecently(const std::string& url) {
  std::erase_if(fruitless,
                [](const auto& one) { return std::abs(clock::RealNow() - one.second) > kRest; });
  return fruitless.contains(url);
}

}  // namespace

void UI::SetImage(const Ptr<Image>& image, const Ref<Sprite>& sprite) {
  if (!image) return;
  CancelLoads(image);
  if (sprite) image->SetSprite(sprite);
}

void UI::SetImageUrl(const Ptr<Image>& image, const std::string& url, bool show, Handler handler) {
  if (!image || url.empty()) return;
  CancelLoads(image, url);
  auto set = [image, url, show, handler] {
    image->SetSprite(Core::res()->urls.Get(url));
    handler();
    if (show) SetVisible(image, true);
  };
  if (Core::res()->urls.Has(url)) {
    set();
    if (CachedPicture(url) && clock::RealNow() - loaded[url].time > kFresh)
      ReloadPictureIfCached(url);
    return;
  }
  auto wish = AddPendingPicture(image, url);
  auto come = [wish, url, set](const Ref<Texture>& texture) {
    if (!texture) {
      fruitless[url] = clock::RealNow();
      return;
    }
    if (!Core::res()->urls.Has(url)) CachePicture(url, texture);
    if (wish->Counts(Core::res()->urls.Get(url))) set();
  };
  LoadWhenVisible(wish, [image, url, set, come] {
    const Vec2 frame = image->node()->size() * 2;
    if (Core::res()->urls.Has(url)) return set();
    if (!HasFailedRecently(url))
      Core::web()->LoadTexture(url, come, false, std::max({kLongest, int(frame.x), int(frame.y)}));
  });
}

void ReloadPictureIfCached(const std::string& url) {
  auto old = CachedPicture(url);
  if (!old) return;
  loaded[url].time = clock::RealNow();
  auto come = [url](const Ref<Texture>& texture) {
    auto picture = texture ? CachedPicture(url) : nullptr;
    if (!picture) return;
    *picture = *Sprite::Whole(texture, url);
    loop::Redraw();
  };
  Core::web()->LoadTexture(url, come, false, std::max({kLongest, old->w, old->h}));
}

void UI::SetImageApi(const Ptr<Image>& image, const std::string& path) {
  if (!image || path.empty()) return;
  const std::string url = Consts::Connect::URL->api + path;
  CancelLoads(image);
  auto wish = AddPendingPicture(image, url);
  auto come = [wish, image](const Ref<Texture>& texture) {
    if (!texture || !wish->Counts(nullptr)) return;
    // Cuts out the lower left part that fits the frame. A smaller picture is shown whole.
    Vec2 size = image->node()->size();
    int w = std::min(texture->width, int(size.x)), h = std::min(texture->height, int(size.y));
    SetImage(image, Sprite::Part(texture, 0, texture->height - h, w, h));
    SetVisible(image, true);
  };
  LoadWhenVisible(wish, [url, come] { Core::web()->LoadTexture(url, come, true); });
}

}  // namespace ostravel
