#include "engine/draw/text_atlas.h"

#include "engine/draw/device.h"

namespace engine {
namespace {

constexpr int kPageWidth = 2048, kPageHeight = 512;
constexpr int kLargest = 256;  // higher pictures get a texture of their own
constexpr int kStep = 8;       // shelf heights are multiples of this

// A page, on which pictures of similar height are side by side on shelves.
struct Page {
  struct Span {
    int x, width;
  };
  struct Shelf {
    int y, height;
    std::vector<Span> free;
    bool Empty() const { return free.size() == 1 && free[0].width == kPageWidth; }
  };
  Ref<Texture> texture;
  std::vector<Shelf> shelves;

  Page() : texture(MakeRendererTexture(kPageWidth, kPageHeight)) {}

  static Span* FindFreeSpan(Shelf& shelf, int width) {
    for (Span& span : shelf.free)
      if (span.width >= width) return &span;
    return nullptr;
  }

  // A shelf with room for the picture that isn't much too high for it.
  Shelf* Find(int width, int height) {
    Shelf* best = nullptr;
    for (Shelf& shelf : shelves)
      if (shelf.height >= height && (!best || shelf.height < best->height) &&
          FindFreeSpan(shelf, width))
        best = &shelf;
    if (best && best->height <= height + 2 * kStep) return best;
    int y = shelves.empty() ? 0 : shelves.back().y + shelves.back().height;
    int wanted = (height + kStep - 1) / kStep * kStep;
    if (y + wanted > kPageHeight) return best;
    shelves.push_back({y, wanted, {{0, kPageWidth}}});
    return &shelves.back();
  }

  void Free(int y, Span span) {
    auto shelf = std::find_if(shelves.begin(), shelves.end(), [&](auto& s) { return s.y == y; });
    auto& free = shelf->free;
    auto next = std::find_if(free.begin(), free.end(), [&](auto& s) { return s.x > span.x; });
    next = free.insert(next, span);
    if (next + 1 != free.end() && next->x + next->width == next[1].x) {
      next->width += next[1].width;
      free.erase(next + 1);
    }
    if (next != free.begin() && next[-1].x + next[-1].width == next->x) {
      next[-1].width += next->width;
      free.erase(next);
    }
    while (!shelves.empty() && shelves.back().Empty()) shelves.pop_back();
  }
};

// A page is released with the last label on it.
std::vector<std::weak_ptr<Page>>& Pages() {
  static std::vector<std::weak_ptr<Page>> pages;
  return pages;
}

std::shared_ptr<const AtlasPiece> AddToPage(const std::shared_ptr<Page>& page, int width,
                                            int height, const uint8_t* rgba) {
  Page::Shelf* shelf = page->Find(width, height);
  if (!shelf) return nullptr;
  Page::Span* room = Page::FindFreeSpan(*shelf, width);
  int x = room->x, y = shelf->y;
  room->x += width;
  room->width -= width;
  if (room->width == 0) shelf->free.erase(shelf->free.begin() + (room - shelf->free.data()));
  page->texture->Update(x, y, width, height, rgba);
  auto piece = std::make_shared<AtlasPiece>();
  piece->version = NextPixelVersion();
  piece->texture = page->texture;
  constexpr float w = kPageWidth, h = kPageHeight;
  piece->uv = {float(x) / w, float(y) / h, float(width) / w, float(height) / h};
  piece->release = [page, x, y, width] { page->Free(y, {x, width}); };
  return piece;
}

}  // namespace

std::shared_ptr<const AtlasPiece> AddToAtlas(int width, int height, const uint8_t* rgba,
                                             bool changes_often) {
  // Changing a page that is used by the last frame would wait for that frame, or copy the whole
  // page.
  if (changes_often || width > kPageWidth || height > kLargest) {
    auto piece = std::make_shared<AtlasPiece>();
    piece->texture = MakeRendererTexture(width, height);
    piece->texture->Update(0, 0, width, height, rgba);
    piece->uv = {0, 0, 1, 1};
    return piece;
  }
  auto& pages = Pages();
  std::erase_if(pages, [](auto& page) { return page.expired(); });
  for (auto& known : pages)
    if (auto piece = AddToPage(known.lock(), width, height, rgba)) return piece;
  auto page = std::make_shared<Page>();
  pages.push_back(page);
  return AddToPage(page, width, height, rgba);
}

}  // namespace engine
