// Base of every window, row and panel: functions for widgets, requests to the server, and clean-up.
#pragma once

#include <concepts>

#include "engine/core/sequence.h"
#include "engine/draw/text.h"
#include "engine/ui/widgets.h"
#include "net/api.h"
#include "net/event_manager.h"
#include "state/forward.h"

namespace ostravel {

class Over;

// Functions that queue a request, for Query and Mutate of every screen.
template <class F>
concept ReturnsQuery = requires(F f) {
  { f() } -> std::same_as<APIService::Query>;
};
template <class F>
concept ReturnsMutation = requires(F f) {
  { f() } -> std::same_as<APIService::Mutation>;
};
// A method for a reply, or nullptr if there is nothing to do.
template <class M>
concept IsMethod = std::is_member_function_pointer_v<M> || std::is_null_pointer_v<M>;

class UI : public Component {
 public:
  static Ref<Font> font;

  virtual void Hide();      // destroys the screen
  virtual void Render() {}  // draws the state
  virtual void Resume() { Render(); }
  void OnDestroy() override;

  // --- events. Listeners are removed with the object. A handler takes the reply and the
  // request that it belongs to, the path and the reply, the reply alone, or nothing. Most pushes
  // pass no data here: render the state.
  template <class T, class... A>
  void Listen(const std::string& event, void (T::*method)(A...)) {
    Subscribe(event, false, Bound(method));
  }
  // Only for successful replies.
  template <class T, class... A>
  void ListenSuccess(const std::string& path, void (T::*method)(A...)) {
    Subscribe(path, true, Bound(method));
  }

  // --- texts. Whole numbers get thousands separators; pass text to avoid them.
  static void SetText(const Ptr<Text>& text, const Json& value, bool fit = false);
  static void SetText(const Ptr<Input>& field, const Json& value);
  static std::string GetText(const Ptr<Text>& text);
  static std::string GetText(const Ptr<Input>& field);
  static void SetTextColor(const Ptr<Text>& text, int rgb);
  static void SetTextColor(const Ptr<Text>& text, Color color);
  static void FitText(const Ptr<Text>& text);
  static float GetTextWidth(const Ptr<Text>& text);
  static void ResetFont();

  // --- pictures
  static void SetImage(const Ptr<Image>& image, const Ref<Sprite>& sprite);
  static void SetImage(const Ptr<Image>& image, const std::string& path);
  static void SetImage(const Ptr<Node>& object, const std::string& path);
  static void SetImageUrl(const Ptr<Image>& image, const std::string& url, bool show = false,
                          Handler handler = {});
  static void SetImageApi(const Ptr<Image>& image, const std::string& path);
  // The picture of a button, such as "Image/btn/btn80_red", together with those for pressed and
  // disabled.
  static void SetButtonImages(const Ptr<Node>& object, const std::string& path);
  static void SetColor(const Ptr<Image>& image, int rgb);
  static void SetColor(const Ptr<Image>& image, Color color);
  static void SetGrayscale(const Ptr<Node>& object, bool flag);
  static void SetRaycast(const Ptr<Image>& image, bool flag);
  static void SetGauge(const Ptr<Image>& image, float rate);
  static void SetAlpha(const Ptr<Node>& object, float alpha);

  // --- showing and touching
  static void SetVisible(const Ptr<Node>& object, bool flag);
  template <class T>
  requires std::is_base_of_v<Component, T>
  static void SetVisible(const Ptr<T>& component, bool flag) {
    if (component) SetVisible(Ptr<Node>(component->node()), flag);
  }
  void SetActive(bool flag) { node()->SetActive(flag); }
  static void SetInteractive(const Ptr<Node>& object, bool flag);
  static void SetButtonInteractive(const Ptr<Node>& object, bool flag);
  static bool IsPointerOver(const Ptr<Node>& object);
  static void AddButtonArea(const Ptr<Node>& object, float x, float y);

  // --- the tree
  Ptr<Node> Get(const std::string& name) const { return node()->Child(name); }
  template <class T>
  Ptr<T> Get(const std::string& name) const {
    Node* found = node()->Child(name);
    return found ? found->Get<T>() : nullptr;
  }
  template <class T>
  static Ptr<T> GetComp(const Ptr<Node>& object) {
    return object->GetOrAdd<T>();
  }
  template <class T>
  static Ptr<T> GetFirstComponent(const Ptr<Node>& object) {
    return object->HereOrBelow<T>();
  }
  static int GetDepth(const Ptr<Node>& parent, const Ptr<Node>& child);
  static void ClearChildren(const Ptr<Node>& object);
  static void SetScale(const Ptr<Node>& object, float s);
  static void SetScale(const Ptr<Node>& object, float x, float y, float z);
  static void SetPositionX(const Ptr<Node>& object, float x);
  static void SetPositionY(const Ptr<Node>& object, float y);

  // --- named animations, such as the opening of a window
  static void PlayAnimation(const Ptr<Node>& object, const std::string& name,
                            const std::string& path);
  static void StopAnimation(const Ptr<Node>& object);

  // --- taps. Each call adds one more action. None runs while this window shows a loading
  // indicator.
  void AddClick(const Ptr<Node>& object, Handler action, bool isAnimate = true,
                bool useClickSFX = true);
  template <class T>
  void AddClick(const Ptr<Node>& object, void (T::*method)()) {
    AddClick(object, Handler(static_cast<T*>(this), method));
  }
  template <class F>
  requires std::is_invocable_v<F>
  void AddClick(const Ptr<Node>& object, F action) {
    AddClick(object, Handler(this, std::move(action)));
  }
  template <class T>
  void AddPopup(const Ptr<Node>& object);  // in ui_manager.h

  // --- requests to the server. The first function queues a request of APIService and returns it,
  // and the handlers are methods with the same parameters as above:
  //
  //   Query(lstMembers->node(), [this] { return APIService::AllianceMembersList(id); },
  //         &PanelAllyMember::OnMembers);
  //   Mutate(APIService::WallRepair, &PopupWall::OnWallUpdate, &PopupWall::Refetch);
  //
  // The first handler gets a successful reply, the second a refusal. Without a second one, the
  // player only reads the refusal. A reply is only for its own request: not for those of other
  // screens on the same path, nor for older ones of this screen for the same area. The state is
  // updated before. When the reply is lost, neither is called.
  //
  // Query is for requests that change nothing, so lost ones are retried. Until the reply is there,
  // an hourglass covers the area, which can't be tapped and is hidden (with a contentAlpha of 1 it
  // stays visible). Without an area the player sees no hourglass.
  template <ReturnsQuery F, IsMethod M>
  void Query(const Ptr<Node>& area, F query, M handler, float contentAlpha = 0) {
    Query(area, query, handler, nullptr, contentAlpha);
  }
  template <ReturnsQuery F, IsMethod M, IsMethod R>
  void Query(const Ptr<Node>& area, F query, M handler, R refused, float contentAlpha = 0) {
    Track({area, contentAlpha, kRead}, query(), Bound(handler, refused));
  }
  // Mutate is for requests that cost or change something. While one is pending, the same one isn't
  // sent again, whichever screen sends it. The whole window waits, or only the area. When the reply
  // is lost, the server may have carried it out: the player is told so, and the window or area
  // stays blocked until SendResyncQueries and OnResync have shown the current state.
  template <ReturnsMutation F, IsMethod M = std::nullptr_t, IsMethod R = std::nullptr_t>
  void Mutate(F mutation, M handler = nullptr, R refused = nullptr) {
    Track({nullptr, 0, kAct, true}, mutation(), Bound(handler, refused));
  }
  template <ReturnsMutation F, IsMethod M, IsMethod R = std::nullptr_t>
  void Mutate(const Ptr<Node>& area, F mutation, M handler, R refused = nullptr) {
    Track({area, 1, kAct}, mutation(), Bound(handler, refused));
  }
  // Keeps the data of a screen up to date while the screen is open. Called once, mostly at the end
  // of Start:
  //
  //   WatchQuery(lstMember->node(), [] { return APIService::AllianceRequestList(); },
  //              &PanelAllyApply::OnList, {"s/alliance/member/new"});
  //
  // Sends the query at once, like Query, and again after each of these events. `query` is called
  // each time, so that it can use the player's current selection, or return an empty query while
  // the screen shows something else. Replies for an earlier selection are dropped. A screen may
  // watch several queries: each event refetches all of them.
  template <ReturnsQuery F, IsMethod M, IsMethod R = std::nullptr_t>
  void WatchQuery(const Ptr<Node>& area, F query, M handler,
                  std::initializer_list<const char*> staleAfter = {}, R refused = nullptr) {
    watched.push_back({query, Bound(handler, refused), area, nullptr});
    for (const char* event : staleAfter) Listen(event, &UI::Refetch);
    FetchWatched(watched.size() - 1, area);
  }
  void FetchArea(const Ptr<Node>& area);  // what is watched for this area, after another choice
  void Refetch();  // all that is watched, without an hourglass: what is shown stays in view
  // Drops the pending queries for an area, or all of them: for a change of tabs.
  void CancelQueries(const Ptr<Node>& area = nullptr);
  // After a lost mutation whose screen is closed: the current page resyncs in its place, and all
  // windows show the result.
  static void Resync();

  // --- waiting for the server where Query and Mutate don't fit. After 3 s players may leave the
  // screen: what waits still can't be tapped and keeps its hourglass, but btnBack, btnClose and the
  // back key lead out.
  void ShowLoading();
  void ShowNftLoading();
  void HideLoading();
  void ShowLoading(const Ptr<Node>& object, float contentAlpha = 0);  // only this area waits
  void HideLoading(const Ptr<Node>& object, float delay = 0.15f);
  bool IsLoading() const { return bool(loading) || bool(held) || !marks.empty(); }

 protected:
  // The queries that show whether a lost mutation was carried out: kingdom, tasks and bag.
  virtual List<APIService::Query> SendResyncQueries();
  // Called after SendResyncQueries: draws the state, and refetches what this screen shows. All
  // windows do so, since one may have sent a mutation for another.
  virtual void OnResync();
  bool ShowsNoServerData() const;  // neither the window nor its parts have fetched what they show
  void HideAllLoading();
  Ptr<Over> loading;

 private:
  using ReplyMethod =
      std::function<void(const std::string&, const JSONObject&, const Ref<cRequest>&)>;
  // --- requests without a reply yet, and queries whose replies are shown
  enum Purpose { kRead, kAct, kTruth };
  struct WaitOptions {
    Ptr<Node> area;
    float contentAlpha = 0;  // opacity of the area meanwhile
    Purpose purpose = kRead;
    bool holds = false;  // the whole window waits
    int watched = -1;    // index of what WatchQuery added
  };
  struct PendingRequest {
    WaitOptions manner;
    Ref<cRequest> request;
    ReplyMethod answer;
    int tap = 0;  // number of the tap that sent it
  };
  struct Watched {
    std::function<APIService::Query()> query;
    ReplyMethod answer;
    Ptr<Node> area;
    Ref<cRequest> latest;
  };
  // Returns the request whose reply the method will get, if any.
  Ref<cRequest> Track(const WaitOptions& manner, const Ref<cRequest>& queued, ReplyMethod answer);
  void FetchWatched(size_t index, const Ptr<Node>& area, float contentAlpha = 0);
  void RemoveReplaced(std::vector<PendingRequest>& old, const PendingRequest& by);
  void RememberQuery(PendingRequest one);
  void HandleReply(const std::string& path, const JSONObject& json, const Ref<cRequest>& request);
  void RepeatQuery(const PendingRequest& one);  // the old content stays visible meanwhile
  void Resync(const WaitOptions& manner);
  void HandOverResyncToPage() const;
  void EndWaitUnlessOthersPending(const WaitOptions& manner);
  std::vector<PendingRequest> pending, shown;
  std::vector<Watched> watched;

  // --- areas with a spinner
  struct Mark {
    Ptr<Node> area, sign;
    // counts how often the spinner was shown, so that the end of an earlier wait doesn't hide it
    int turn = 0;
  };
  Mark* MarkOf(const Ptr<Node>& area);
  Ptr<Node> AddSpinner(const Ptr<Node>& area);
  void AllowLeaving();
  bool IsBlocked(const Ptr<Node>& object) const;
  std::vector<Mark> marks;
  int turns = 0;
  Ptr<Node> held;  // the spinner after 3 s: players may leave, but nothing else can be tapped

  template <class T, class... A>
  ReplyMethod Bound(void (T::*method)(A...)) {
    return [self = static_cast<T*>(this), method](const std::string& path, const JSONObject& json,
                                                  const Ref<cRequest>& request) {
      if constexpr (std::is_invocable_v<decltype(method), T*, decltype(json), decltype(request)>)
        (self->*method)(json, request);
      else if constexpr (sizeof...(A) == 2)
        (self->*method)(path, json);
      else if constexpr (sizeof...(A) == 1)
        (self->*method)(json);
      else
        (self->*method)();
    };
  }
  ReplyMethod Bound(std::nullptr_t) {
    return [](const std::string&, const JSONObject&, const Ref<cRequest>&) {};
  }
  template <IsMethod M, IsMethod R>
  ReplyMethod Bound(M handler, R refused) {
    return [handler = Bound(handler), refused = Bound(refused)](
               const std::string& path, const JSONObject& json, const Ref<cRequest>& request) {
      (json["result"].Bool() ? handler : refused)(path, json, request);
    };
  }
  void Subscribe(const std::string& event, bool onlySuccess, ReplyMethod handler);
};

// The bounds of a rectangle in world coordinates.
struct ViewBounds {
  float top = 0, right = 0, bottom = 0, left = 0;
  Vec2 center;
  ViewBounds() = default;
  ViewBounds(float top, float right, float bottom, float left);
  float width() const { return right - left; }
  float height() const { return top - bottom; }
  Vec2 size() const { return {width(), height()}; }
};

struct ViewUtil {
  static ViewBounds GetBounds(const Ptr<Node>& object);
  static void SetDepth(const Ptr<Node>& object, float depth);
  template <class T>
  static void Hide() {
    for (auto& one : FindAllActive<T>()) one->node()->SetActive(false);
  }
};

}  // namespace ostravel
