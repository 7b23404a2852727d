// Events of the machine's kernel, and what they tell about network traffic.
#pragma once

#include <span>

#include "perfwatch/network/traffic.h"
#include "platform/drive_devices.h"
#include "platform/trace_file.h"

namespace perfwatch {

inline constexpr platform::TraceProvider kProcessProvider("22fb2cd6-0e7b-422b-a0c7-2fad1fd0e716");
inline constexpr platform::TraceProvider kNetworkProvider("7dd42a49-5329-4832-8dfd-43d979153a88");

/// Adds what an event tells: a process that starts, or bytes that leave the machine or reach it.
/// Other events tell nothing.
void add_event(const platform::TraceEvent& event, std::span<const platform::DriveDevice> drives,
               Traffic& traffic);

/// The path of a program as users know it: "C:\a.exe" for "\Device\HarddiskVolume3\a.exe".
std::string show_image(std::string image, std::span<const platform::DriveDevice> drives);

/// Whether an address of 4 or 16 bytes is the machine's own.
bool is_loopback(std::span<const std::uint8_t> address);

}  // namespace perfwatch
