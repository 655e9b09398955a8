// The file of a running download. It is moved to its final place when it is complete.
#pragma once

#include <cstdint>
#include <string>

namespace engine {

class PartFile {
 public:
  // With `resumes`, a partial file is kept for the next attempt.
  PartFile(std::string place, bool resumes) : place_(std::move(place)), resumes_(resumes) {}
  ~PartFile();
  PartFile(const PartFile&) = delete;
  PartFile& operator=(const PartFile&) = delete;

  int64_t Size();              // bytes received so far
  void Restart();              // discards the partial file
  bool HasRoom(int64_t more);  // on its disk
  bool Write(const char* bytes, size_t size);
  bool Finish();              // moves the file to its place
  std::string Error() const;  // none while all went well

 private:
  bool Open();
  bool OpenAndLock();
  void Close();
  bool Check(bool good);

  std::string place_, part_;
  bool resumes_;
  int file_ = -1, error_ = 0;
  int64_t size_ = 0;
};

}  // namespace engine
