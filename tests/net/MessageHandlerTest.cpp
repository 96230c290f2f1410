#include "net/MessageHandler.h"

#include <gtest/gtest.h>

#include "platform/Object.h"

using EngineCore::MessageHandler;
using namespace Platform;

namespace {

constexpr int32_t Id = 1102;  // any message; it has no handlers at first, as each test has its own process

std::string calls;  // the names of the listeners that were called

class Listener : public Object {
public:
    explicit Listener(char name) : m_name(name) {}
    void Handle() { calls += m_name; }
    void HandleOnce() {
        Handle();
        MessageHandler::UnRegisterMessageHandler(Id, Bind<&Listener::HandleOnce>(this));
    }
    void Fail() { throw std::runtime_error("failed"); }

private:
    char m_name;
};

std::string CallHandlers(int32_t id = Id) {
    calls.clear();
    MessageHandler::Call(id, nullptr);
    return calls;
}

}  // namespace

TEST(MessageHandler, CallsHandlersInTheOrderOfTheirLastRegistration) {
    auto a = Make<Listener>('a'), b = Make<Listener>('b');
    MessageHandler::RegisterMessageHandler(Id, Bind<&Listener::Handle>(a.Get()));
    MessageHandler::RegisterMessageHandler(Id, Bind<&Listener::Handle>(b.Get()));
    MessageHandler::RegisterMessageHandler(Id, Bind<&Listener::Handle>(a.Get()));
    EXPECT_EQ(CallHandlers(), "ba");
    EXPECT_EQ(CallHandlers(Id + 1), "");

    MessageHandler::UnRegisterMessageHandler(Id, Bind<&Listener::Handle>(b.Get()));
    MessageHandler::UnRegisterMessageHandler(Id + 1, Bind<&Listener::Handle>(a.Get()));
    EXPECT_EQ(CallHandlers(), "a");
}

TEST(MessageHandler, AppliesChangesOnlyFromTheNextCallOn) {
    auto a = Make<Listener>('a'), b = Make<Listener>('b'), late = Make<Listener>('l');
    MessageHandler::RegisterMessageHandler(Id, Bind<&Listener::HandleOnce>(a.Get()));
    MessageHandler::RegisterMessageHandler(Id, Bind(b.Get(), [&] {
                                               b->Handle();
                                               MessageHandler::RegisterMessageHandler(
                                                   Id, Bind<&Listener::Handle>(late.Get()));
                                           }));
    EXPECT_EQ(CallHandlers(), "ab");
    EXPECT_EQ(CallHandlers(), "bl");
}

TEST(MessageHandler, PassesExceptionsToTheCallerAndKeepsTheHandlers) {
    auto a = Make<Listener>('a'), b = Make<Listener>('b');
    MessageHandler::RegisterMessageHandler(Id, Bind<&Listener::Fail>(a.Get()));
    MessageHandler::RegisterMessageHandler(Id, Bind<&Listener::Handle>(b.Get()));
    EXPECT_THROW(CallHandlers(), std::runtime_error);
    EXPECT_EQ(calls, "");
    MessageHandler::UnRegisterMessageHandler(Id, Bind<&Listener::Fail>(a.Get()));
    EXPECT_EQ(CallHandlers(), "b");
}

TEST(MessageHandler, KeepsAListenerUntilItIsRetired) {
    int before = Object::objectCount;
    Weak<Listener> listener;
    {
        auto a = Make<Listener>('a');
        listener = a;
        MessageHandler::RegisterMessageHandler(Id, Bind<&Listener::Handle>(a.Get()));
    }
    EXPECT_EQ(CallHandlers(), "a");

    listener->Retire();
    EXPECT_EQ(CallHandlers(), "");
    // The next registration frees retired listeners, so that only b is left.
    auto b = Make<Listener>('b');
    MessageHandler::RegisterMessageHandler(Id + 1, Bind<&Listener::Handle>(b.Get()));
    EXPECT_EQ(Object::objectCount, before + 1);
}
