/*
 * Tests connections between an event source and its sinks. Button fires one event as a direct
 * interface call and one by number with packed arguments; Sink runs a function given by the test.
 * The tests change connections while an event is under way, check the refusals and their cookies,
 * and let either side end first.
 */
#include "com/events.h"

#include <gtest/gtest.h>

#include "com/object.h"

namespace com {
namespace {

struct IPressEvents : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{00000002-0000-0000-0000-000000000001}"_guid;
  virtual HRESULT OnPress(int32_t key) = 0;
};

struct IValueEvents : IDispatch {
  using Base = IDispatch;
  static constexpr GUID iid = "{00000002-0000-0000-0000-000000000002}"_guid;
};

struct IButton : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{00000002-0000-0000-0000-000000000003}"_guid;
  virtual void Press(int32_t key) = 0;
  virtual int32_t Ask(int32_t low, std::u16string_view text) = 0;
};

class Button final : public Object<Button, IButton, EventSource<IPressEvents, IValueEvents>> {
 public:
  void Press(int32_t key) override { Fire(&IPressEvents::OnPress, key); }
  // The answer starts as low, and a listener may overwrite it through the reference before
  // FireNumber returns. With nobody connected, low itself comes back.
  int32_t Ask(int32_t low, std::u16string_view text) override {
    int32_t answer = low;
    // The variant points at a local variable, so a listener may write through it only during the
    // call.
    FireNumber<IValueEvents>(7, low, text, Variant::ByRef(&answer));
    return answer;
  }
};

class Sink final : public Object<Sink, IPressEvents> {
 public:
  // Make passes its arguments on to this method, which is how each test gives a sink its
  // behaviour.
  HRESULT FinalConstruct(std::function<void()> act) {
    act_ = std::move(act);
    return S_OK;
  }
  HRESULT OnPress(int32_t) override {
    act_();
    return E_FAIL;  // doesn't keep the next ones from the event
  }

 private:
  std::function<void()> act_;
};

// In the first press sink a logs, disconnects itself and connects lateSink. b is still reached,
// but the newcomer has to wait: "ab". The second press reaches b and then c, which makes "abbc".
TEST(Events, ReachSinksInOrderThoughTheyComeAndGo) {
  Ref<Button> button = Make<Button>();
  std::string log;
  uint32_t first = 0, second = 0, late = 0;
  Ref<Sink> lateSink = Make<Sink>([&] { log += 'c'; });
  ASSERT_EQ(Advise(button->Unknown(), Make<Sink>([&] {
                                        log += 'a';
                                        // The connection held the last lasting reference to this
                                        // sink. It goes on running only through what the source
                                        // holds for the length of the call.
                                        Unadvise(button->Unknown(), IPressEvents::iid, &first);
                                        if (!late)
                                          Advise(button->Unknown(), lateSink->Unknown(), IPressEvents::iid,
                                                 &late);
                                      })->Unknown(),
                   IPressEvents::iid, &first),
            S_OK);
  ASSERT_EQ(Advise(button->Unknown(), Make<Sink>([&] { log += 'b'; })->Unknown(), IPressEvents::iid, &second),
            S_OK);
  button->Press(1);
  EXPECT_EQ(log, "ab");
  button->Press(1);
  EXPECT_EQ(log, "abbc");
}

TEST(Events, RefusalsAreThoseOfConnections) {
  Ref<Button> button = Make<Button>();
  Ref<Sink> sink = Make<Sink>([] {});
  uint32_t cookie = 5;
  // Sink lacks IValueEvents, so it can't be connected there. The old 5 in the cookie must be
  // cleared, or a later Unadvise would take it for a connection.
  EXPECT_EQ(Advise(button->Unknown(), sink->Unknown(), IValueEvents::iid, &cookie), CONNECT_E_CANNOTCONNECT);
  EXPECT_EQ(cookie, 0u);
  // Button has this interface but doesn't fire it as events, which is a different refusal from a
  // sink that doesn't fit.
  EXPECT_EQ(Advise(button->Unknown(), sink->Unknown(), IButton::iid, &cookie), CONNECT_E_NOCONNECTION);
  // A cookie of 0 means not connected, and ending that succeeds, so owners needn't check first.
  EXPECT_EQ(Unadvise(button->Unknown(), IPressEvents::iid, &cookie), S_OK);
  cookie = 99;
  // An unknown cookie is an error, but it is zeroed all the same.
  EXPECT_EQ(Unadvise(button->Unknown(), IPressEvents::iid, &cookie), CONNECT_E_NOCONNECTION);
  EXPECT_EQ(cookie, 0u);
}

TEST(Events, WeakConnectionsEndWithTheirSink) {
  Ref<Button> button = Make<Button>();
  int calls = 0;
  uint32_t cookie = 0;
  // The function captures the variable it is being stored in. That works because it runs only at a
  // press, when sink has been filled.
  Ref<Sink> sink = Make<Sink>([&] {
    ++calls;
    sink.Reset();  // its last reference, but for the one held during the call
  });
  ASSERT_EQ(AdviseWeakly(button->Unknown(), sink->Unknown(), IPressEvents::iid, &cookie), S_OK);
  button->Press(1);
  // The sink is gone by now, so this press must find no connection and calls stays at 1.
  button->Press(1);
  EXPECT_EQ(calls, 1);

  sink = Make<Sink>([&] { ++calls; });
  ASSERT_EQ(AdviseWeakly(button->Unknown(), sink->Unknown(), IPressEvents::iid, &cookie), S_OK);
  // The sink outlives its source here, and its own end must not reach back into the button.
  button.Reset();  // the source may go first
}

TEST(Events, ByNumberWithArgumentsInTheirOrder) {
  Ref<Button> button = Make<Button>();
  Listener listener;
  // IPressEvents extends IUnknown and has no Invoke, so its events can't arrive by number.
  EXPECT_EQ(listener.Connect(button->Unknown(), nullptr, IPressEvents::iid), CONNECT_E_CANNOTCONNECT);
  // Without an interface id the listener finds the numbered events of the source itself.
  ASSERT_EQ(listener.Connect(button->Unknown(),
                             [](int32_t event, const Arguments& arguments, VARIANT*) {
                               // Arguments are counted in the order they were fired: low, text,
                               // then the reference to the answer. DISPPARAMS stores them the
                               // other way round. Here 41 + 1 is written back as 42.
                               EXPECT_EQ(event, 7);
                               EXPECT_EQ(View(arguments[1].bstrVal), u"metres");
                               *arguments[2].plVal = arguments[0].lVal + 1;
                             }),
            S_OK);
  EXPECT_EQ(button->Ask(41, u"metres"), 42);
  listener.Disconnect();
  // After Disconnect nobody writes the answer, so the default returns.
  EXPECT_EQ(button->Ask(41, u"metres"), 41);
}

}  // namespace
}  // namespace com
