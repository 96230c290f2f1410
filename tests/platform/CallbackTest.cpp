#include "platform/Callback.h"

#include <gtest/gtest.h>

#include "events/SafeAction.h"

using namespace Platform;

namespace {

struct Listener : Object {
    std::string* heard;
    const char* name;
    Listener(std::string* h, const char* n) : heard(h), name(n) {}
    void Handle() { *heard += name; }
    int Answer() const { return name[0]; }
};

TEST(Callback, CallsEachHandlerOnceInTheOrderOfAdding) {
    std::string heard;
    auto a = Make<Listener>(&heard, "a"), b = Make<Listener>(&heard, "b");
    SafeAction<int> hub;
    hub.SafeInvoke(0);
    EXPECT_TRUE(hub.IsNull());
    hub += Bind<&Listener::Handle>(a.Get());
    hub += Bind<&Listener::Handle>(b.Get());
    hub += Bind<&Listener::Handle>(a.Get());
    EXPECT_FALSE(hub.IsNull());
    hub.SafeInvoke(0);
    EXPECT_EQ(heard, "ba");

    hub -= Bind<&Listener::Handle>(b.Get());
    hub -= Bind<&Listener::Handle>(b.Get());
    hub(0);
    EXPECT_EQ(heard, "baa");
    hub -= Bind<&Listener::Handle>(a.Get());
    EXPECT_FALSE(hub);
}

TEST(Callback, FunctionGivesTheLastResultOrTheDefault) {
    std::string heard;
    auto a = Make<Listener>(&heard, "a"), b = Make<Listener>(&heard, "b");
    SafeFunc<const std::string&, int> hub;
    EXPECT_EQ(hub("?"), 0);
    EXPECT_EQ(EventsExtension::SafeInvoke(hub, "?"), 0);
    hub += Bind<&Listener::Answer>(a.Get());
    hub += Bind<&Listener::Answer>(b.Get());
    EXPECT_EQ(hub("?"), 'b');
    EXPECT_EQ(EventsExtension::SafeInvoke(hub, "?"), 'b');
}

TEST(Callback, ThrowsIfTheReceiverIsNull) {
    SafeAction<> hub = Bind<&Listener::Handle>(Weak<Listener>().Get());
    EXPECT_THROW(hub(), NullReferenceError);
}

TEST(Callback, ChangesDontAffectARunningCall) {
    std::string heard;
    auto a = Make<Listener>(&heard, "a"), late = Make<Listener>(&heard, "l");
    SafeAction<> hub;
    SafeAction<> leave = Bind(a.Get(), [&] {
        hub -= leave;
        hub -= Bind<&Listener::Handle>(a.Get());
        hub += Bind<&Listener::Handle>(late.Get());
    });
    hub += leave;
    hub += Bind<&Listener::Handle>(a.Get());
    hub();
    EXPECT_EQ(heard, "a");
    hub();
    EXPECT_EQ(heard, "al");
}

TEST(Callback, SkipsRetiredAndDestroyedReceivers) {
    std::string heard;
    SafeAction<> hub;
    auto a = Make<Listener>(&heard, "a");
    hub += Bind<&Listener::Handle>(a.Get());
    {
        auto b = Make<Listener>(&heard, "b");
        hub += Bind<&Listener::Handle>(b.Get());
    }
    a->Retire();
    hub();
    EXPECT_EQ(heard, "");
    EXPECT_FALSE(hub.HasReceiver());
}

TEST(Object, ReferencesAreNullOnceItIsDestroyed) {
    std::string heard;
    int live = Object::objectCount;
    {
        auto a = Make<Listener>(&heard, "a");
        Weak<Listener> seen = a;
        a->MarkDestroyed();
        EXPECT_FALSE(seen);
        EXPECT_EQ(seen, a);  // both are null now
        EXPECT_THROW(seen->Handle(), NullReferenceError);
    }
    EXPECT_EQ(Object::objectCount, live);
}

}  // namespace
