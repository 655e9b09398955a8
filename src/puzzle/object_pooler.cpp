#include "puzzle/level_manager.h"
#include "puzzle/waits.h"
#include "services/core.h"
#include "state/resource_manager.h"

namespace ostravel {

FIELDS(ObjectPooler, Root)

Ptr<ObjectPooler> ObjectPooler::Instance;
void ObjectPooler::Wake() { Instance = this; }

// Pieces aren't reused: a reference to a destroyed piece must not lead to a new one.
static Ptr<Node> CreateUnpooledPiece(ItemsTypes type) {
  const Ptr<Node> object = Node::Create(NameOf(type));
  object->SetSize({FieldBoard::squareWidth, FieldBoard::squareHeight});
  object->Add<SweetItem>()->currentType = type;
  return object;
}

Ptr<Node> ObjectPooler::GetPooledObject(const std::string& tag) {
  for (int type = 0; type <= int(ItemsTypes::TimeBomb); type++)
    if (tag == NameOf(ItemsTypes(type))) return CreateUnpooledPiece(ItemsTypes(type));
  for (auto& resting = pooled[tag]; !resting.empty();) {
    const Ptr<Node> object = resting.back();
    resting.pop_back();
    if (!object) continue;  // the object was destroyed with its board
    object->SetActive(true);
    return object;
  }
  if (!Core::res()->HasPrefab(tag)) return nullptr;
  return Core::res()->Instant(tag, Ptr<Node>());
}

void ObjectPooler::PutBack(const Ptr<Node>& object) {
  if (!object) return;
  if (object->Get<SweetItem>()) return object->Destroy();
  object->SetActive(false);
  pooled[object->name].Add(object);
}

}  // namespace ostravel
