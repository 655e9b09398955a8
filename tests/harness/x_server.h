// An X server without a monitor: windows open on it, and their pixels can be read.
#pragma once

#include <SDL.h>
#include <arpa/inet.h>
#include <sys/mman.h>

#include <filesystem>
#include <span>

#include "harness/subprocess.h"

namespace harness {

class XServer {
 public:
  XServer(int width, int height)
      : folder_(CreateFolder()),
        process_({"Xvfb", "-displayfd", "1", "-screen", "0",
                  std::to_string(width) + "x" + std::to_string(height) + "x24", "-fbdir", folder_,
                  "-nolisten", "tcp", "-noreset"}) {
    display_ = process_.ReadLine();
    if (display_.empty()) return;
    display_ = ":" + display_;
    const int file = open((folder_ + "/Xvfb_screen0").c_str(), O_RDONLY | O_CLOEXEC);
    size_ = size_t(lseek(file, 0, SEEK_END));
    memory_ = mmap(nullptr, size_, PROT_READ, MAP_SHARED, file, 0);
    close(file);
  }
  ~XServer() {
    if (memory_) munmap(memory_, size_);
    std::error_code error;
    std::filesystem::remove_all(folder_, error);
  }
  XServer(const XServer&) = delete;
  XServer& operator=(const XServer&) = delete;

  const std::string& display() const { return display_; }  // ":1"; empty if the server failed
  const std::string& folder() const { return folder_; }    // is deleted with the server

  // Resizes all windows, as a window manager does: their programs are notified later.
  void ResizeWindows(int width, int height) const {
    using XWindow = unsigned long;
    void* connection = Xlib<void*(const char*)>("XOpenDisplay")(display_.c_str());
    if (!connection) return;
    XWindow root = Xlib<XWindow(void*)>("XDefaultRootWindow")(connection), parent, *all = nullptr;
    unsigned count = 0;
    Xlib<int(void*, XWindow, XWindow*, XWindow*, XWindow**, unsigned*)>("XQueryTree")(
        connection, root, &root, &parent, &all, &count);
    for (XWindow window : std::span(all, count))
      Xlib<int(void*, XWindow, unsigned, unsigned)>("XResizeWindow")(
          connection, window, unsigned(width), unsigned(height));
    if (all) Xlib<int(void*)>("XFree")(all);
    Xlib<int(void*)>("XCloseDisplay")(connection);  // waits until they are resized
  }

  // The pixels of a row of the screen, as 0xRRGGBB.
  std::span<const uint32_t> Row(int y) const {
    // The file has the format of xwd: header, 12 bytes for each colour, rows.
    const auto* header = static_cast<const uint32_t*>(memory_);
    const auto field = [header](int i) { return size_t(ntohl(header[i])); };
    const size_t start = field(0) + field(19) * 12 + size_t(y) * field(12);
    return {header + start / 4, field(4)};
  }

 private:
  // Xlib's header has names of the engine, such as Screen.
  template <class F>
  static F* Xlib(const char* name) {
    static void* library = SDL_LoadObject("libX11.so.6");
    return reinterpret_cast<F*>(SDL_LoadFunction(library, name));
  }
  static std::string CreateFolder() {
    std::string path = std::filesystem::temp_directory_path() / "ostravel_display_XXXXXX";
    return mkdtemp(path.data()) ? path : "";
  }

  std::string folder_, display_;
  Subprocess process_;
  void* memory_ = nullptr;
  size_t size_ = 0;
};

}  // namespace harness
