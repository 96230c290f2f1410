#pragma once
#include <vector>

#include "platform/FieldVisitor.h"

namespace Platform {

// A value over time: cubic between the keys, constant outside them. Without keys, the value is the time.
class Curve {
public:
    struct Key {
        float time = 0, value = 0, inSlope = 0, outSlope = 0;

        void VisitFields(FieldVisitor& fields) {
            fields("time", time);
            fields("value", value);
            fields("inSlope", inSlope);
            fields("outSlope", outSlope);
        }
    };
    std::vector<Key> keys;

    bool IsNone() const { return keys.empty(); }
    float At(float time) const;
    float EndTime() const { return keys.empty() ? 0 : keys.back().time; }

    void VisitFields(FieldVisitor& fields) { fields("keys", keys); }
};

}  // namespace Platform
