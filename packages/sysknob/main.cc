// Does for the launcher what takes high rights: changes its user's consents for camera and
// microphone, and reads how much energy programs used.
#include "helper/frame.h"
#include "sysknob/handle_request.h"

int main(int argument_count, char** arguments) {
  using namespace sysknob;
  return helper::run_helper(argument_count, arguments,
                            helper::Program<User, Request, Response>{
                                .component = "Sysknob",
                                .first_line = "System control initialized",
                                .start = [](const helper::Host& host) -> helper::Result<User> {
                                  return User{host.user.sid()};
                                },
                                .handle = handle_request});
}
