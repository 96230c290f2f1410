#include "platform/Callback.h"

#include <gtest/gtest.h>

#include "events/SafeAction.h"

using namespace Platform;

namespace {

struct Listener : Object {
    std::string* log;
    const char* name;
    Listener(std::string* l, const char* n) : log(l), name(n) {}
    void Handle() { *log += name; }
    int FirstLetter() const { return name[0]; }
};

// SafeAction and SafeFunc are the game's names for a Callback without and with a result.
TEST(Callback, CallsEachHandlerOnceInTheOrderOfAdding) {
    std::string log;
    auto a = Make<Listener>(&log, "a"), b = Make<Listener>(&log, "b");
    SafeAction<int> callback;
    callback.SafeInvoke(0);
    EXPECT_TRUE(callback.IsNull());
    callback += Bind<&Listener::Handle>(a.Get());
    callback += Bind<&Listener::Handle>(b.Get());
    callback += Bind<&Listener::Handle>(a.Get());
    EXPECT_FALSE(callback.IsNull());
    callback.SafeInvoke(0);
    EXPECT_EQ(log, "ba") << "adding a handler again moves it to the end";

    callback -= Bind<&Listener::Handle>(b.Get());
    callback -= Bind<&Listener::Handle>(b.Get());
    callback(0);
    EXPECT_EQ(log, "baa");
    callback -= Bind<&Listener::Handle>(a.Get());
    EXPECT_FALSE(callback);
}

TEST(Callback, FunctionReturnsTheLastResultOrTheDefault) {
    std::string log;
    auto a = Make<Listener>(&log, "a"), b = Make<Listener>(&log, "b");
    SafeFunc<const std::string&, int> callback;
    EXPECT_EQ(callback("?"), 0);
    EXPECT_EQ(EventsExtension::SafeInvoke(callback, "?"), 0);
    callback += Bind<&Listener::FirstLetter>(a.Get());
    callback += Bind<&Listener::FirstLetter>(b.Get());
    EXPECT_EQ(callback("?"), 'b');
    EXPECT_EQ(EventsExtension::SafeInvoke(callback, "?"), 'b');
}

TEST(Callback, ThrowsIfTheReceiverIsNull) {
    SafeAction<> callback = Bind<&Listener::Handle>(Weak<Listener>().Get());
    EXPECT_THROW(callback(), NullReferenceError);
}

TEST(Callback, ChangesDontAffectARunningCall) {
    std::string log;
    auto a = Make<Listener>(&log, "a"), late = Make<Listener>(&log, "l");
    SafeAction<> callback;
    SafeAction<> replace = Bind(a.Get(), [&] {
        callback -= replace;
        callback -= Bind<&Listener::Handle>(a.Get());
        callback += Bind<&Listener::Handle>(late.Get());
    });
    callback += replace;
    callback += Bind<&Listener::Handle>(a.Get());
    callback();
    EXPECT_EQ(log, "a");
    callback();
    EXPECT_EQ(log, "al");
}

TEST(Callback, SkipsRetiredAndDestroyedReceivers) {
    std::string log;
    SafeAction<> callback;
    auto a = Make<Listener>(&log, "a");
    callback += Bind<&Listener::Handle>(a.Get());
    {
        auto b = Make<Listener>(&log, "b");
        callback += Bind<&Listener::Handle>(b.Get());
    }
    a->Retire();
    callback();
    EXPECT_EQ(log, "");
    EXPECT_FALSE(callback.HasReceiver());
}

TEST(Object, ReferencesAreNullOnceItIsDestroyed) {
    std::string log;
    int live = Object::objectCount;
    {
        auto a = Make<Listener>(&log, "a");
        Weak<Listener> weak = a;
        a->MarkDestroyed();
        EXPECT_FALSE(weak);
        EXPECT_EQ(weak, a);  // both are null now
        EXPECT_THROW(weak->Handle(), NullReferenceError);
    }
    EXPECT_EQ(Object::objectCount, live);
}

}  // namespace
