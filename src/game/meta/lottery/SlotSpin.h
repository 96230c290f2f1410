#pragma once
#include "game/meta/lottery/SlotValue.h"

namespace QuarinGame {

// Moves a light around the prize cells. After the spin time it goes on until it reaches the prize.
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
    int Cell() const { return m_cell; }  // index of the lit cell

    // Call every frame. Returns true if the light has moved to the next cell.
    bool Step(const SlotValue& value, float seconds) {
        bool looksForPrize = m_passed >= value.m_totalTime;
        m_passed += seconds;
        if (!looksForPrize && m_passed >= value.m_totalTime) {
            m_runs = m_chooseItemIndex < ITEMMAXSIZE;  // the light never reaches a prize without a cell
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
    float m_passed = 0, m_sinceMove = 0;  // in seconds
};

}  // namespace QuarinGame
