#pragma once
#include "game/meta/lottery/SlotValue.h"

namespace QuarinGame {

// The light that runs around the prizes, and stops at the one that was won.
class SlotSpin {
public:
    static constexpr int ITEMMAXSIZE = 14;

    void Start(int prize) {
        *this = SlotSpin();
        m_chooseItemIndex = prize;
        m_runs = true;
    }
    void Stop() { m_runs = false; }
    bool Runs() const { return m_runs; }
    int Cell() const { return m_cell; }  // that is lit

    // True when the light has moved on.
    bool Step(const SlotValue& value, float seconds) {
        bool looksForPrize = m_passed >= value.m_totalTime;
        m_passed += seconds;
        if (!looksForPrize && m_passed >= value.m_totalTime) {
            m_runs = m_chooseItemIndex < ITEMMAXSIZE;  // the light comes to no other
            return false;
        }
        m_sinceMove += seconds;
        if (m_sinceMove < value.m_speedCure.At(m_passed / value.m_totalTime) / ITEMMAXSIZE) return false;
        m_sinceMove = 0;
        m_cell = (m_cell + 1) % ITEMMAXSIZE;
        if (looksForPrize && m_cell == m_chooseItemIndex) m_runs = false;
        return true;
    }

private:
    int m_chooseItemIndex = 0, m_cell = 0;
    bool m_runs = false;
    float m_passed = 0, m_sinceMove = 0;  // seconds
};

}  // namespace QuarinGame
