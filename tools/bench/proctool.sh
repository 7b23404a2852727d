# How fast children and terminals are, beside Node's own children and a bare loop that reads.
install_missing
build release proctool bench_proctool
exec node tools/bench/proctool.js
