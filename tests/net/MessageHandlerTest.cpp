#include "net/MessageHandler.h"

#include <gtest/gtest.h>

#include "platform/Object.h"

using EngineCore::MessageHandler;
using namespace Platform;

namespace {

constexpr int32_t Id = 1102;

std::string heard;

class Listener : public Object {
public:
    explicit Listener(char name) : m_name(name) {}
    void Handle() { heard += m_name; }
    void HearOnce() {
        Handle();
        MessageHandler::UnRegisterMessageHandler(Id, Bind<&Listener::HearOnce>(this));
    }
    void Fail() { throw std::runtime_error("failed"); }

private:
    char m_name;
};

std::string CallHandlers(int32_t id = Id) {
    heard.clear();
    MessageHandler::Call(id, nullptr);
    return heard;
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

TEST(MessageHandler, IgnoresChangesDuringACall) {
    auto a = Make<Listener>('a'), b = Make<Listener>('b'), late = Make<Listener>('l');
    MessageHandler::RegisterMessageHandler(Id, Bind<&Listener::HearOnce>(a.Get()));
    MessageHandler::RegisterMessageHandler(Id, Bind(b.Get(), [&] {
                                               b->Handle();
                                               MessageHandler::RegisterMessageHandler(
                                                   Id, Bind<&Listener::Handle>(late.Get()));
                                           }));
    EXPECT_EQ(CallHandlers(), "ab");
    EXPECT_EQ(CallHandlers(), "bl");
}

TEST(MessageHandler, PassesExceptionsToTheCallerAndKeepsItsHandlers) {
    auto a = Make<Listener>('a'), b = Make<Listener>('b');
    MessageHandler::RegisterMessageHandler(Id, Bind<&Listener::Fail>(a.Get()));
    MessageHandler::RegisterMessageHandler(Id, Bind<&Listener::Handle>(b.Get()));
    EXPECT_THROW(CallHandlers(), std::runtime_error);
    EXPECT_EQ(heard, "");
    MessageHandler::UnRegisterMessageHandler(Id, Bind<&Listener::Fail>(a.Get()));
    EXPECT_EQ(CallHandlers(), "b");
}

TEST(MessageHandler, KeepsAReceiverUntilItIsRetired) {
    int before = Object::objectCount;
    Weak<Listener> only;
    {
        auto a = Make<Listener>('a');
        only = a;
        MessageHandler::RegisterMessageHandler(Id, Bind<&Listener::Handle>(a.Get()));
    }
    EXPECT_EQ(CallHandlers(), "a");

    only->Retire();
    EXPECT_EQ(CallHandlers(), "");
    auto b = Make<Listener>('b');
    MessageHandler::RegisterMessageHandler(Id + 1, Bind<&Listener::Handle>(b.Get()));
    EXPECT_EQ(Object::objectCount, before + 1);
}
