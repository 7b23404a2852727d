# For the commands beside the README: installs what is missing and builds.
set -euo pipefail
[[ ${1-} != --help ]] || exec sed -n '1d; /^#/!q; s/^# //p' "$0"  # its own words
cd "$(dirname "${BASH_SOURCE[0]}")/.."

fail() {
  echo "$*" >&2
  exit 1
}

mkdir -p build && [[ -w build ]] ||
  fail "$PWD/build can't be written to. Please delete it, or run this as its owner."

# Only the output of a command that fails is worth reading.
logged() {
  "$@" &>build/output.log || fail "$(tail -n 40 build/output.log)"
}

# Commands that install or build side by side would break each other.
one_at_a_time() {
  flock --timeout 1 9 || { echo "Waiting for another command that builds ..." >&2 && flock 9; }
  rm -f build/output.log  # another user may have written it
  "$@"
} 9<build

install_packages() {
  local missing=() package
  local states=$'\n'$(dpkg-query -W -f '${Package} ${db:Status-Status}\n' "$@" 2>/dev/null)
  for package in $(printf '%s\n' "$@" | sort -u); do
    [[ $states == *$'\n'"$package installed"* ]] || missing+=("$package")
  done
  [[ ${#missing[@]} -gt 0 ]] || return 0
  command -v apt-get >/dev/null ||
    fail "These packages of Debian are needed, and this system has no apt-get: ${missing[*]}"
  [[ $(id -u) == 0 ]] || fail "Packages are missing. Please run: sudo apt-get install ${missing[*]}"
  echo "Installing ${missing[*]} ..." >&2
  apt-get update &>build/output.log || true  # one source that is down need not matter
  DEBIAN_FRONTEND=noninteractive apt-get install -y --no-install-recommends \
    -o DPkg::Lock::Timeout=600 "${missing[@]}" &>>build/output.log ||
    fail "They can't be installed; build/output.log says why. Is there a network connection?"
}

has_node_headers() {
  local folder
  for folder in /usr/include/node "$(dirname "$(node -p process.execPath)")/../include/node" \
    node_modules/node-api-headers/include; do
    [[ ! -e $folder/node_api.h ]] || return 0
  done
  return 1
}

docminer_packages=(libarchive-dev libexpat1-dev libfreetype-dev libgumbo-dev libjbig2dec0-dev
  libjpeg-dev libleptonica-dev libmujs-dev libmupdf-dev libopenexr-dev libopenjp2-7-dev
  libtesseract-dev tesseract-ocr-eng tesseract-ocr-osd zlib1g-dev)
hostwarden_packages=(libzstd-dev zlib1g-dev)

# install_missing [PACKAGE...]: what every build needs, and these. All at once, because who isn't
# root installs them by hand.
install_missing() {
  one_at_a_time install_what_is_missing "$@"
}
install_what_is_missing() {
  command -v node >/dev/null || set -- nodejs libnode-dev "$@"
  install_packages cmake g++ libabsl-dev libfmt-dev libgtest-dev libicu-dev libssl-dev ninja-build \
    nlohmann-json3-dev tzdata "$@"
  has_node_headers && return
  if command -v npm >/dev/null; then
    npm install --no-save --no-package-lock node-api-headers &>build/output.log ||
      fail "npm can't install node-api-headers; build/output.log says why."
  else
    install_packages libnode-dev
  fi
}

# Into a folder of its own: npm removes what it didn't install last.
install_mathjs() {
  one_at_a_time install_missing_mathjs
}
install_missing_mathjs() {
  local folder=build/bench
  [[ ! -e $folder/node_modules/mathjs ]] || return 0
  command -v npm >/dev/null || fail "mathjs, to compare with, comes from npm, and npm is missing."
  echo "Installing mathjs ..." >&2
  npm install --prefix "$folder" --no-save --no-package-lock mathjs@15.3.0 &>build/output.log ||
    fail "npm can't install mathjs; build/output.log says why. Is there a network connection?"
}

# Reads what ninja prints, and says how long it is going to take.
announce() {
  local line announced=0 steps
  while read -r line; do
    [[ $line =~ ^\[[1-9][0-9]*/([0-9]+)\] ]] || continue
    steps=${BASH_REMATCH[1]}
    [[ $steps -gt $announced ]] || continue
    announced=$steps
    # A step takes a core up to five seconds.
    echo "Building: $steps steps, up to $((steps / 12 / $(nproc) + 1)) min ..." >&2
  done
}

# build PRESET [TARGET...]
build() {
  one_at_a_time build_targets "$@"
}
build_targets() {
  local folder=build/$1
  # A failed first try leaves no build.ninja; a copied folder still points to where it was made.
  if [[ ! -e $folder/build.ninja ]] ||
    ! grep -qsx "CMAKE_HOME_DIRECTORY:INTERNAL=$PWD" "$folder/CMakeCache.txt"; then
    logged cmake --fresh --preset "$1"
  fi
  ninja -C "$folder" "${@:2}" 2>&1 | tee build/output.log | announce ||
    fail "$(tail -n 40 build/output.log)"
}
