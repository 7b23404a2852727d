# How long the index of a volume takes, beside loops that do only what can't be avoided.
install_missing
install_hostwarden
build release bench_hostwarden
exec build/release/packages/hostwarden/bench_hostwarden
