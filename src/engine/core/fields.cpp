#include "engine/core/fields.h"

#include <typeindex>
#include <unordered_map>

namespace engine {
namespace {

struct Classes {
  std::unordered_map<std::string_view, const Class*> by_full, by_name;
  std::unordered_map<std::type_index, const Class*> by_type;
  std::unordered_map<const Class*, std::vector<const Field*>> all;
};

Classes& AllClasses() {
  static Classes classes;
  return classes;
}

}  // namespace

namespace detail {

Registered::Registered(const Class& type) {
  AllClasses().by_full[type.full] = &type;
  AllClasses().by_name[type.name] = &type;
  AllClasses().by_type[std::type_index(*type.type)] = &type;
}

const Class& RequireClass(std::string_view full_name) {
  auto it = AllClasses().by_full.find(full_name);
  if (it == AllClasses().by_full.end())
    throw std::logic_error("no FIELDS line for " + std::string(full_name) +
                           "; as a base, write Root in its place");
  return *it->second;
}

}  // namespace detail

bool Class::Is(const Class& other) const {
  for (const Class* c = this; c; c = c->base())
    if (c == &other) return true;
  return false;
}

const Field* Class::Find(std::string_view field) const {
  for (const Class* c = this; c; c = c->base())
    for (size_t i = 0; i < c->count; i++)
      if (c->fields[i].name == field) return &c->fields[i];
  return nullptr;
}

const std::vector<const Field*>& Class::AllFields() const {
  auto it = AllClasses().all.find(this);
  if (it != AllClasses().all.end()) return it->second;
  std::vector<const Field*> fields;
  if (const Class* up = base()) fields = up->AllFields();
  for (size_t i = 0; i < count; i++) fields.push_back(&this->fields[i]);
  return AllClasses().all[this] = std::move(fields);
}

const Class* Class::FindByName(std::string_view name) {
  auto it = AllClasses().by_name.find(name);
  return it == AllClasses().by_name.end() ? nullptr : it->second;
}

const Class* Class::FindByType(const std::type_info& type) {
  auto it = AllClasses().by_type.find(std::type_index(type));
  return it == AllClasses().by_type.end() ? nullptr : it->second;
}

}  // namespace engine
