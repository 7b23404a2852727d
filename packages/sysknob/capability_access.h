// Letting the launcher's user use the camera and the microphone, or not.
#pragma once

#include "helper/result.h"
#include "sysknob/user.h"

namespace sysknob {

inline constexpr std::string_view kCamera = "webcam";
inline constexpr std::string_view kMicrophone = "microphone";

/// Waits until the system has applied the change, but not for long.
helper::Result<void> set_capability_access(User& user, std::string_view capability, bool allow);

/// Whether the camera is denied now.
helper::Result<bool> toggle_camera_mute(User& user);

}  // namespace sysknob
