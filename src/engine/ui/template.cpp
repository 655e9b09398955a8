#include "engine/ui/template.h"

#include <set>

#include "engine/core/scenes.h"
#include "engine/ui/template_element.h"
#include "engine/ui/template_tags.h"
#include "engine/ui/theme.h"

namespace engine {
namespace {

// Creates objects from elements, without waking them.
class Builder {
 public:
  Node* Add(const Element& e, Node* parent) {
    Ptr<Node> node = Create(e, parent);
    if (!node) return nullptr;
    try {
      Fill(e, node.get());
    } catch (...) {
      if (node) node->DestroyNow();
      throw;
    }
    return node.get();
  }

 private:
  Node* Create(const Element& e, Node* parent);

  void Fill(const Element& e, Node* node) {
    Component* component = e.type ? node->Add(*e.type) : nullptr;
    for (const TagWork& work : e.work) work(node, component);
    if (e.field) Bind(e, node);
    above_.push_back(component);
    for (const Element& child : e.children)
      for (int i = 0; i < child.repeat; i++) Add(child, node);
    above_.pop_back();
  }

  void Bind(const Element& e, Node* node) {
    void* object = dynamic_cast<void*>(above_[above_.size() - size_t(e.up)]);
    void* field = e.field->In(object);
    const Type* type = e.field->type;
    if (type->kind == Kind::kList) {
      size_t count = type->count(field), i = e.index < 0 ? count : size_t(e.index);
      if (i >= count) type->resize(field, i + 1);
      field = type->at(field, i);
      type = type->item;
    }
    if (!type->bind(field, node)) ReportProblem(e.name + " is not what its field wants");
  }

  std::vector<Component*> above_;
};

}  // namespace

struct Template::Body {
  pugi::xml_document document;
  std::string file, error;
  int edition = -1;
  int nested = 0;
  Element root;
  List<std::string> problems;
  List<UnboundName> loose;

  const Element& Prepare() {
    if (!error.empty()) throw std::runtime_error(file + ": " + error);
    if (edition == theme::Edition()) return root;
    problems.clear();
    loose.clear();
    root = PrepareElement(document.document_element(), problems, loose);
    edition = theme::Edition();
    return root;
  }

  Node* CreateInactive(Node* parent) {
    const Element& e = Prepare();
    if (nested > 5) throw std::runtime_error(file + ": contains itself");
    nested++;
    struct Leave {
      int& nested;
      ~Leave() { nested--; }
    } leave{nested};
    return Builder().Add(e, parent);
  }
};

namespace {

Node* Builder::Create(const Element& e, Node* parent) {
  Node* node;
  if (e.of.empty()) {
    node = Node::Create(e.name, parent);
    // The root is inactive until everything below it is created.
    if (!e.active || above_.empty()) node->SetActive(false);
    return node;
  }
  Ref<Template> inner = CurrentLibrary().named ? CurrentLibrary().named(e.of) : nullptr;
  if (!inner) {
    ReportProblem("no template " + e.of);
    return nullptr;
  }
  node = inner->body->CreateInactive(parent);
  node->name = e.name;
  node->SetActive(e.active && inner->body->root.active);
  return node;
}

List<std::string>* checking = nullptr;
std::set<std::string> told;
Library library;

}  // namespace

void ReportProblem(const std::string& text) {
  if (checking)
    checking->push_back(text);
  else if (told.insert(text).second)
    log::Warning("template: " + text);
}

Ref<Template> Template::Parse(std::string name, std::string_view xml, std::string_view file) {
  auto made = engine::Make<Template>();
  made->name = std::move(name);
  made->body = std::make_shared<Body>();
  made->body->file = file;
  auto result = made->body->document.load_buffer(xml.data(), xml.size());
  if (!result) {
    auto end = xml.begin() + std::min<long>(result.offset, long(xml.size()));
    made->body->error = "line " + std::to_string(1 + std::count(xml.begin(), end, '\n')) + ": " +
                        result.description();
  }
  return made;
}

Node* Template::Make(Node* parent) const {
  Node* node = body->CreateInactive(parent);
  for (const std::string& problem : body->problems) ReportProblem(name + ": " + problem);
  node->SetActive(body->root.active);
  return node;
}

std::string Template::Key(std::string_view name) {
  std::string key;
  for (char c : name)
    if (c != '_') key += char(std::tolower(static_cast<unsigned char>(c)));
  return key;
}

const std::string& Template::File() const { return body->file; }

namespace {

bool HasGroundDependentText(const Element& e) {
  return e.is_open || std::any_of(e.children.begin(), e.children.end(), HasGroundDependentText);
}

// Rows have templates of their own, which don't know the background of the list.
void CheckRowsDeclareGround(const Element& e, List<std::string>& problems) {
  const std::string& of = e.of.empty() ? e.name : e.of;
  const bool row = !of.empty() && e.children.empty() && (!e.of.empty() || !e.type);
  const Ref<Template> inner = row && library.named ? library.named(of) : nullptr;
  if (inner && theme::Colour("text", e.ground) != theme::Colour("text") &&
      HasGroundDependentText(inner->body->Prepare()))
    problems.push_back(of + " stands on " + e.ground + ": its root needs ground=\"" + e.ground +
                       "\", or a ground of its own");
  for (const Element& child : e.children) CheckRowsDeclareGround(child, problems);
}

}  // namespace

const List<UnboundName>& UnboundNames(const Template& of) {
  of.body->Prepare();
  return of.body->loose;
}

List<std::string> Template::Check() const {
  List<std::string> found;
  Ptr<Node> holder = Node::Create("check");
  holder->SetActive(false);
  checking = &found;
  try {
    body->CreateInactive(holder.get());
    CheckRowsDeclareGround(body->root, found);
  } catch (const std::exception& e) {
    found.push_back(e.what());
  }
  checking = nullptr;
  holder->DestroyNow();
  found.insert(found.begin(), body->problems.begin(), body->problems.end());
  return found;
}

void SetLibrary(Library l) {
  library = std::move(l);
  Scenes::FromTemplate = [](const std::string& name) {
    Ref<Template> scene = library.named ? library.named(name) : nullptr;
    if (scene) scene->Make(nullptr);
    return bool(scene);
  };
}
const Library& CurrentLibrary() { return library; }

}  // namespace engine
