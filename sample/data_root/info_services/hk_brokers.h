// The invented brokers of Hong Kong's market, by whose numbers its feed tells who waits at which price.
#pragma once

#include <array>
#include <cstdint>

namespace sample {

// One side of a share's book as HkBrokerQueue has it behind its first byte: numbers of brokers, and below 0
// how many price steps further away those behind it wait. Another turn gives other brokers.
std::array<int16_t, 40> MakeBrokerCells(int turn);

// The table by which the terminal names them, into the working folder's data root. Failures are thrown.
void WriteHkBrokers();

}  // namespace sample
