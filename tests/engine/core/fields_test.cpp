#include "engine/core/fields.h"

#include "engine/core/node.h"
#include "harness/basic.h"

namespace engine {

struct Cart : Record {
  int code = 0;
  List<List<int>> load;
  Ref<Cart> next;
};
struct Wagon : Cart {
  std::string static_;
  Map<int> crew;
};
struct Wheel : Component {
  Ptr<Node> hub;
  void LateFrame() override {}
};
FIELDS(Cart, Root, code, load, next)
FIELDS(Wagon, Cart, static_, crew)
FIELDS(Wheel, Root, hub)

TEST(Fields, DescribesAClassWithItsBases) {
  const Class& wagon = ClassOf<Wagon>();
  std::string names;
  for (const Field* f : wagon.AllFields()) names += std::string(f->name) + " ";
  EXPECT_EQ(names, "code load next static crew ");
  EXPECT_TRUE(wagon.Is(ClassOf<Cart>()));
  EXPECT_FALSE(ClassOf<Cart>().Is(wagon));
  EXPECT_EQ(Class::FindByName("Wagon"), &wagon);
  EXPECT_EQ(Class::FindByType(typeid(Wagon)), &wagon);

  Ref<Record> made = wagon.make_record();
  auto cart = made.As<Wagon>();
  *static_cast<int*>(wagon.Find("code")->In(cart.get())) = 7;
  EXPECT_EQ(cart->code, 7);
  EXPECT_EQ(wagon.Find("next")->type->record().name, std::string("Cart"));
}

TEST(Fields, FindsTheCallbacksOfAComponent) {
  EXPECT_EQ(ClassOf<Wheel>().steps, 4u);
  EXPECT_EQ(ClassOf<Wheel>().Find("hub")->type->kind, Kind::kLink);
}

TEST(References, ThrowWhenTheirTargetIsGone) {
  Ref<Cart> none;
  EXPECT_THROW(none->code = 1, Missing);
  List<int> list{1, 2};
  EXPECT_THROW(list[2], Missing);
  EXPECT_EQ(list.Get(2), 0);

  struct Thing : Object {
    int count = 0;
    void Add() { count++; }
  };
  auto* thing = new Thing;
  Ptr<Thing> pointer = thing;
  Callback<> add(thing, &Thing::Add), same(thing, &Thing::Add);
  EXPECT_TRUE(add == same);
  add();
  EXPECT_EQ(pointer->count, 1);
  delete thing;
  add();
  EXPECT_FALSE(pointer);
  EXPECT_THROW(pointer->Add(), Missing);
}

}  // namespace engine
