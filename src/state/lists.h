// Finds and sorts the records of a list.
#pragma once

#include <algorithm>

#include "state/forward.h"

namespace ostravel {

// Iterator to the first record that fits, or the end.
template <class T, class F>
auto FindFirstIterator(List<Ref<T>>& list, F fits) {
  return std::find_if(list.begin(), list.end(), fits);
}

template <class T>
auto FindIteratorById(List<Ref<T>>& list, const std::string& id) {
  return FindFirstIterator(list, [&](const auto& one) { return !id.empty() && one->_id == id; });
}

// Computes all keys first: if one throws, the list stays as it was.
template <class T, class F>
void SortBy(List<Ref<T>>& list, F key) {
  List<std::pair<int, Ref<T>>> keyed;
  for (const auto& one : list) keyed.Add({key(one), one});
  std::stable_sort(keyed.begin(), keyed.end(),
                   [](const auto& a, const auto& b) { return a.first < b.first; });
  for (int i = 0; i < list.Count(); i++) list[i] = keyed[i].second;
}

}  // namespace ostravel
