// A screen with one canvas, and touches. Places are in units from the middle.
#pragma once

#include "engine/core/loop.h"
#include "engine/core/scenes.h"
#include "engine/draw/screen.h"
#include "engine/ui/pointer.h"
#include "harness/basic.h"

namespace engine {

struct Stage : testing::Test {
  Stage() {
    root = Node::Create("Canvas");
    root->Add<Canvas>();
    Frames(1);
  }
  ~Stage() override {
    pointer::QueueCancel();
    Frames(2);
    Scenes::Clear();
  }

  // A node that takes touches in its rectangle.
  Node* Box(const char* name, Vec2 at, Vec2 size, Node* parent = nullptr) {
    Node* node = Node::Create(name, parent ? parent : root.get());
    node->SetSize(size);
    node->SetPosition(at);
    node->Add<TouchArea>();
    return node;
  }

  void Frames(int count, double seconds = 1.0 / 60) {
    for (int i = 0; i < count; i++) loop::Frame(seconds);
  }
  void Pass(double seconds) {
    for (int i = 0; i < 10; i++) loop::Frame(seconds / 10);
  }
  void Down(Vec2 at, int id = 0) {
    pointer::QueuePress(id, Screen::ToPixels(at));
    Frames(1);
  }
  void Move(Vec2 at, int id = 0) {
    pointer::QueueMove(id, Screen::ToPixels(at));
    Frames(1);
  }
  void Up(Vec2 at, int id = 0) {
    pointer::QueueRelease(id, Screen::ToPixels(at));
    Frames(1);
  }
  void Tap(Vec2 at) {
    Down(at);
    Up(at);
  }
  // Drags in steps of one frame.
  void Drag(Vec2 from, Vec2 to, int steps, double seconds = 1.0 / 60) {
    Down(from);
    for (int i = 1; i <= steps; i++) {
      pointer::QueueMove(0, Screen::ToPixels(from + (to - from) * (float(i) / float(steps))));
      Frames(1, seconds);
    }
  }

  Ptr<Node> root;
};

}  // namespace engine
