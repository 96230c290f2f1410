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
    void Hear() { heard += m_name; }
    void HearOnce() {
        Hear();
        MessageHandler::UnRegisterMessageHandler(Id, Bind<&Listener::HearOnce>(this));
    }
    void Fail() { throw std::runtime_error("failed"); }

private:
    char m_name;
};

std::string WhoHears(int32_t id = Id) {
    heard.clear();
    MessageHandler::Call(id, nullptr);
    return heard;
}

}  // namespace

TEST(MessageHandler, CallsInTheOrderOfTheLastRegistering) {
    auto a = Make<Listener>('a'), b = Make<Listener>('b');
    MessageHandler::RegisterMessageHandler(Id, Bind<&Listener::Hear>(a.Get()));
    MessageHandler::RegisterMessageHandler(Id, Bind<&Listener::Hear>(b.Get()));
    MessageHandler::RegisterMessageHandler(Id, Bind<&Listener::Hear>(a.Get()));
    EXPECT_EQ(WhoHears(), "ba");
    EXPECT_EQ(WhoHears(Id + 1), "");

    MessageHandler::UnRegisterMessageHandler(Id, Bind<&Listener::Hear>(b.Get()));
    MessageHandler::UnRegisterMessageHandler(Id + 1, Bind<&Listener::Hear>(a.Get()));
    EXPECT_EQ(WhoHears(), "a");
}

TEST(MessageHandler, FinishesTheListItBeganWith) {
    auto a = Make<Listener>('a'), b = Make<Listener>('b'), late = Make<Listener>('l');
    MessageHandler::RegisterMessageHandler(Id, Bind<&Listener::HearOnce>(a.Get()));
    MessageHandler::RegisterMessageHandler(Id, Bind(b.Get(), [&] {
                                               b->Hear();
                                               MessageHandler::RegisterMessageHandler(
                                                   Id, Bind<&Listener::Hear>(late.Get()));
                                           }));
    EXPECT_EQ(WhoHears(), "ab");
    EXPECT_EQ(WhoHears(), "bl");
}

TEST(MessageHandler, PassesAFailureOnAndKeepsItsList) {
    auto a = Make<Listener>('a'), b = Make<Listener>('b');
    MessageHandler::RegisterMessageHandler(Id, Bind<&Listener::Fail>(a.Get()));
    MessageHandler::RegisterMessageHandler(Id, Bind<&Listener::Hear>(b.Get()));
    EXPECT_THROW(WhoHears(), std::runtime_error);
    EXPECT_EQ(heard, "");
    MessageHandler::UnRegisterMessageHandler(Id, Bind<&Listener::Fail>(a.Get()));
    EXPECT_EQ(WhoHears(), "b");
}

TEST(MessageHandler, HoldsAReceiverUntilItRetires) {
    int before = Object::live;
    Weak<Listener> only;
    {
        auto a = Make<Listener>('a');
        only = a;
        MessageHandler::RegisterMessageHandler(Id, Bind<&Listener::Hear>(a.Get()));
    }
    EXPECT_EQ(WhoHears(), "a");

    only->Retire();
    EXPECT_EQ(WhoHears(), "");
    auto b = Make<Listener>('b');
    MessageHandler::RegisterMessageHandler(Id + 1, Bind<&Listener::Hear>(b.Get()));
    EXPECT_EQ(Object::live, before + 1);
}
