// Questions whose answers got lost, which are asked again after a pause. While there is no line,
// one at a time tries whether it is back, less and less often; then all others follow at once.
#pragma once

#include "net/request.h"

namespace ostravel {

class RetryQueue {
 public:
  void Add(const Ref<cRequest>& lost);
  void Remove(const Ref<cRequest>& question) { all.Remove(question); }
  List<Ref<cRequest>> FindSame(const Ref<cRequest>& question) const;
  Ref<cRequest> Next();  // that shall be asked now, if any
  // A reply has come, or got lost, too. Returns what can be asked at once.
  List<Ref<cRequest>> OnReply(const Ref<cRequest>& request, bool isAnswer);
  void RetryNow(const Ref<cRequest>& question);  // the player wants it now
  void RetryNow();                               // the line is back

 private:
  List<Ref<cRequest>> all;
  Ref<cRequest> probe;  // the one of them that tries whether the line is back
  int failures = 0;     // of probes, one after another
  double nextProbe = 0;
};

}  // namespace ostravel
