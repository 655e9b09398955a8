#include "engine/net/part_file.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <filesystem>
#include <utility>

namespace engine {

PartFile::~PartFile() {
  if (file_ < 0) return;
  Close();
  if (!resumes_ || size_ == 0 || error_) unlink(part_.c_str());  // frees the space on a full disk
}

bool PartFile::Check(bool good) {
  if (!good && error_ == 0) error_ = errno;
  return good;
}

std::string PartFile::Error() const {
  return error_ ? "can't write " + place_ + ": " + std::strerror(error_) : "";
}

void PartFile::Close() { Check(close(std::exchange(file_, -1)) == 0); }

bool PartFile::Open() {
  if (file_ >= 0) return true;
  std::error_code ignored;
  std::filesystem::create_directories(std::filesystem::path(place_).parent_path(), ignored);
  if (resumes_ && OpenAndLock()) return true;
  resumes_ = false;
  part_ = place_ + "." + std::to_string(getpid()) + ".part";
  file_ = open(part_.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
  return Check(file_ >= 0);
}

// Locks the partial file, since another running game may download the same one.
bool PartFile::OpenAndLock() {
  part_ = place_ + ".part";
  file_ = open(part_.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600);
  if (file_ < 0) return false;
  struct stat mine, there;
  const bool free = flock(file_, LOCK_EX | LOCK_NB) == 0 && fstat(file_, &mine) == 0 &&
                    stat(part_.c_str(), &there) == 0 && mine.st_ino == there.st_ino;
  if (free) size_ = mine.st_size;
  if (!free) close(std::exchange(file_, -1));
  return free;
}

int64_t PartFile::Size() { return resumes_ && Open() ? size_ : 0; }

void PartFile::Restart() {
  if (size_ == 0) return;
  size_ = 0;
  Check(ftruncate(file_, 0) == 0);
}

bool PartFile::HasRoom(int64_t more) {
  if (!Open()) return false;
  std::error_code unknown;
  const auto disk = std::filesystem::space(part_, unknown);
  if (uint64_t(more) > disk.available) error_ = ENOSPC;
  return error_ == 0;
}

bool PartFile::Write(const char* bytes, size_t size) {
  if (!Open()) return false;
  while (size > 0) {
    const ssize_t written = write(file_, bytes, size);
    if (!Check(written > 0)) return false;
    bytes += written;
    size -= size_t(written);
    size_ += written;
  }
  return true;
}

// Moves the file before the lock is released, so that no other game writes to it.
bool PartFile::Finish() {
  if (!Open() || error_) return false;
  const bool moved = Check(rename(part_.c_str(), place_.c_str()) == 0);
  Close();
  if (moved && error_) unlink(place_.c_str());
  return error_ == 0;
}

}  // namespace engine
