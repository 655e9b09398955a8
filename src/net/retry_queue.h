// Lost queries that wait for a retry. While there is no connection, one of them probes it, less and
// less often; the others follow once it is back.
#pragma once

#include "net/request.h"

namespace ostravel {

class RetryQueue {
 public:
  void Add(const Ref<cRequest>& lost);
  void Remove(const Ref<cRequest>& query) { all.Remove(query); }
  List<Ref<cRequest>> FindSame(const Ref<cRequest>& query) const;
  Ref<cRequest> Next();  // the query to send now, or null
  // Called with every reply, or its loss. Returns the queries to send at once.
  List<Ref<cRequest>> OnReply(const Ref<cRequest>& request, bool isAnswer);
  void RetryNow(const Ref<cRequest>& query);  // a player waits for it
  void RetryAllNow();                         // reconnected

 private:
  List<Ref<cRequest>> all;
  Ref<cRequest> probe;  // the query that probes the connection
  int failures = 0;     // of probes in a row
  double nextProbe = 0;
};

}  // namespace ostravel
