#pragma once

namespace QuarinGame {

class AutoPlayer;

// By taps alone, from the start of the client or from wherever an evening has led, to the main screen with
// nothing over it. Takes presents, agrees to celebrations, hears a talk to its end, and tries a lost line
// again. What lies paused is given up, as are a jigsaw and an incident; a search under way is not. Throws
// when there is no way.
void GoHome(AutoPlayer& player);

}  // namespace QuarinGame
