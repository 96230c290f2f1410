#include "platform/Callback.h"

#include <gtest/gtest.h>

#include "events/SafeAction.h"

using namespace Platform;

namespace {

// SafeAction<A, B> is a Callback<void(A, B)>, and SafeFunc<A, B, R> is a Callback<R(A, B)>. They can be
// called in three ways, which do the same: callback(x), callback.SafeInvoke(x) and
// EventsExtension::SafeInvoke(callback, x).

// Handlers may omit the parameters of their callback, as these methods do.
struct Listener : Object {
    std::string* log;
    const char* name;
    Listener(std::string* l, const char* n) : log(l), name(n) {}
    void Handle() { *log += name; }
    int FirstLetter() const { return name[0]; }
};

TEST(Callback, CallsEachHandlerOnceEvenIfItWasAddedTwice) {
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
    EXPECT_EQ(log, "ba") << "adding a handler again must move it to the end";

    callback -= Bind<&Listener::Handle>(b.Get());
    callback -= Bind<&Listener::Handle>(b.Get());  // no longer in the list: ignored
    callback(0);
    EXPECT_EQ(log, "baa");
    callback -= Bind<&Listener::Handle>(a.Get());
    EXPECT_FALSE(callback);
}

TEST(Callback, ReturnsTheLastResultOrTheDefault) {
    std::string log;
    auto a = Make<Listener>(&log, "a"), b = Make<Listener>(&log, "b");
    SafeFunc<const std::string&, int> callback;
    EXPECT_EQ(callback("?"), 0) << "without handlers, the result must be the default";
    EXPECT_EQ(EventsExtension::SafeInvoke(callback, "?"), 0);
    callback += Bind<&Listener::FirstLetter>(a.Get());
    callback += Bind<&Listener::FirstLetter>(b.Get());
    EXPECT_EQ(callback("?"), 'b');
    EXPECT_EQ(EventsExtension::SafeInvoke(callback, "?"), 'b');
}

TEST(Callback, ThrowsIfTheReceiverIsNull) {
    Listener* receiver = nullptr;
    SafeAction<> callback = Bind<&Listener::Handle>(receiver);
    EXPECT_THROW(callback(), NullReferenceError);
}

TEST(Callback, ChangesDontAffectARunningCall) {
    std::string log;
    auto a = Make<Listener>(&log, "a"), added = Make<Listener>(&log, "+");
    SafeAction<> callback;
    SafeAction<> changeHandlers = Bind(a.Get(), [&] {
        callback -= changeHandlers;
        callback -= Bind<&Listener::Handle>(a.Get());
        callback += Bind<&Listener::Handle>(added.Get());
    });
    callback += changeHandlers;
    callback += Bind<&Listener::Handle>(a.Get());
    callback();
    EXPECT_EQ(log, "a") << "the first call must still use the old list";
    callback();
    EXPECT_EQ(log, "a+") << "the second call must only reach the added handler";
}

TEST(Callback, SkipsRetiredAndDestroyedReceivers) {
    std::string log;
    SafeAction<> callback;
    auto a = Make<Listener>(&log, "a");
    callback += Bind<&Listener::Handle>(a.Get());
    {
        auto b = Make<Listener>(&log, "b");
        callback += Bind<&Listener::Handle>(b.Get());
    }  // destroys b
    // A retired object still exists, but callbacks must skip it.
    a->Retire();
    callback();
    EXPECT_EQ(log, "");
    EXPECT_FALSE(callback.IsCallable());  // unlike IsNull(), which only tells whether the list is empty
}

TEST(Object, ReferencesToADestroyedObjectAreNull) {
    std::string log;
    int countBefore = Object::objectCount;
    {
        auto a = Make<Listener>(&log, "a");
        Weak<Listener> weak = a;
        a->MarkDestroyed();
        EXPECT_FALSE(weak);
        EXPECT_EQ(weak, a) << "both references must compare as null";
        EXPECT_THROW(weak->Handle(), NullReferenceError);
    }
    EXPECT_EQ(Object::objectCount, countBefore) << "the memory must be freed with the last reference";
}

}  // namespace
