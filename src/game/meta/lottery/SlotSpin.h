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
        m_isRunning = true;
    }
    void Stop() { m_isRunning = false; }
    bool IsRunning() const { return m_isRunning; }
    int Cell() const { return m_cell; }  // index of the lit cell

    // Call every frame. Returns true if the light has moved to the next cell.
    bool Step(const SlotValue& value, float seconds) {
        bool isTimeOver = m_elapsed >= value.m_totalTime;
        m_elapsed += seconds;
        if (!isTimeOver && m_elapsed >= value.m_totalTime) {
            m_isRunning = m_chooseItemIndex < ITEMMAXSIZE;  // the light never reaches a prize without a cell
            return false;
        }
        m_sinceMove += seconds;
        if (m_sinceMove < value.m_speedCure.At(m_elapsed / value.m_totalTime) / ITEMMAXSIZE) return false;
        m_sinceMove = 0;
        m_cell = (m_cell + 1) % ITEMMAXSIZE;
        if (isTimeOver && m_cell == m_chooseItemIndex) m_isRunning = false;
        return true;
    }

private:
    int m_chooseItemIndex = 0, m_cell = 0;
    bool m_isRunning = false;
    float m_elapsed = 0, m_sinceMove = 0;  // in seconds
};

}  // namespace QuarinGame
