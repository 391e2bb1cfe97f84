#pragma once
// Where the records lie in a dated file that has lost or gained bytes: behind such a place all of them are shifted, and
// read at the old steps they would be wrong numbers, many with a date that looks right.
#include <cstdint>
#include <span>
#include <vector>

// In the order of the file, without those of which a part may be missing or strange. A file that is only out of order,
// or miscounted, has all of its records.
std::vector<const std::uint8_t*> WholeRecords(std::span<const std::uint8_t> file, int header_size, int record_size);
