#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <typeinfo>
#include <variant>
#include <vector>

#include "platform/Callback.h"

namespace google::protobuf {
class Message;
}

namespace Platform {

// A parameter for a window, a game state or a listener, of any of the types below. If it is read as another
// type, the result is false, 0, "", an empty list or null. Float() also reads integers.
class Value {
public:
    using Message = google::protobuf::Message;

    Value() = default;
    Value(bool boolean) : m_value(boolean) {}
    template <std::integral T>
    Value(T number) : m_value(static_cast<int64_t>(number)) {}
    template <std::floating_point T>
    Value(T number) : m_value(static_cast<double>(number)) {}
    Value(std::string text) : m_value(std::move(text)) {}
    Value(const char* text) : m_value(std::string(text)) {}
    Value(std::vector<int64_t> numbers) : m_value(std::move(numbers)) {}
    Value(std::vector<std::string> texts) : m_value(std::move(texts)) {}
    Value(Callback<void()> callback) : m_value(std::move(callback)) {}
    template <std::derived_from<Object> T>
    Value(Ref<T> object) : m_value(AnyRef(object)) {}
    template <class T>
    Value(std::shared_ptr<T> data) : m_value(FromShared(std::move(data))) {}

    // True if no value was passed, or a null shared_ptr.
    bool IsNone() const { return m_value.index() == 0; }
    bool Bool() const { return Read<bool>(); }
    int64_t Integer() const { return Read<int64_t>(); }
    double Float() const { return std::holds_alternative<int64_t>(m_value) ? Integer() : Read<double>(); }
    std::string Text() const { return Read<std::string>(); }
    std::vector<int64_t> Integers() const { return Read<std::vector<int64_t>>(); }
    std::vector<std::string> Texts() const { return Read<std::vector<std::string>>(); }
    Callback<void()> AsCallback() const { return Read<Callback<void()>>(); }
    template <class T = Object>
    Ref<T> AsObject() const {
        return dynamic_cast<T*>(Read<AnyRef>().Raw());
    }
    // Returns data that was passed as a shared_ptr; null if T isn't its exact class. A protocol message can
    // also be read as Message.
    template <class T>
    std::shared_ptr<const T> Shared() const {
        if constexpr (std::is_base_of_v<Message, T>) {
            return std::dynamic_pointer_cast<const T>(Read<std::shared_ptr<const Message>>());
        } else {
            auto shared = Read<SharedData>();
            return shared.type && *shared.type == typeid(T) ? std::static_pointer_cast<const T>(shared.data)
                                                            : nullptr;
        }
    }
    bool HoldsInteger() const { return std::holds_alternative<int64_t>(m_value); }
    bool HoldsText() const { return std::holds_alternative<std::string>(m_value); }

private:
    struct SharedData {  // anything but a protocol message
        std::shared_ptr<const void> data;
        const std::type_info* type = nullptr;
    };
    using Any = std::variant<std::monostate, bool, int64_t, double, std::string, std::vector<int64_t>,
                             std::vector<std::string>, Callback<void()>, AnyRef,
                             std::shared_ptr<const Message>, SharedData>;

    template <class T>
    static Any FromShared(std::shared_ptr<T> data) {
        if (!data) return {};
        if constexpr (std::is_base_of_v<Message, T>)
            return std::shared_ptr<const Message>(std::move(data));
        else
            return SharedData{std::move(data), &typeid(T)};
    }
    template <class T>
    T Read() const {
        auto* value = std::get_if<T>(&m_value);
        return value ? *value : T{};
    }

    Any m_value;
};

}  // namespace Platform
