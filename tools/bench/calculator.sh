# How long answers take, beside a general expression evaluator and as lines grow.
install_missing
install_mathjs
build release numbrain
exec node --expose-gc tools/bench/calculator.js
