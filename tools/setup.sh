# Sourced by ./check and ./play: installs what this Debian lacks and builds one preset.

say() { printf '\033[1m%s\033[0m\n' "$*"; }
fail() { printf '%s\n' "$*" >&2; exit 1; }

# install_packages NAME...
install_packages() {
    local wanted=$* missing
    # shellcheck disable=SC2086
    missing=$(comm -23 <(printf '%s\n' $wanted | sort -u) \
        <(dpkg-query -W -f='${db:Status-Status} ${Package}\n' 2>/dev/null | sed -n 's/^installed //p' | sort -u))
    [ -n "$missing" ] || return 0
    command -v apt-get >/dev/null || fail "This needs Debian 12, or these packages by hand:" $missing
    say "Installing $(echo "$missing" | wc -w) packages that are missing (once)"
    local sudo=
    [ "$(id -u)" = 0 ] || { command -v sudo >/dev/null && sudo=sudo; } ||
        fail "Please run as root once, so that the missing packages can be installed:" $missing
    # shellcheck disable=SC2086
    { $sudo apt-get update -qq &&
        $sudo env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends $missing; } \
        >build/install.log 2>&1 || { tail -n 5 build/install.log >&2; fail "The packages could not be installed; see build/install.log"; }
}

# alone COMMAND...   Two starts at the same moment would disturb each other, so the second waits for the first.
alone() (
    flock -n 9 || { say "Waiting for another start"; flock 9; }
    "$@"
) 9>build/lock

# build PRESET TARGET...
build() { alone build_preset "$@"; }
build_preset() {
    local preset=$1
    shift
    [ -e "build/$preset/build.ninja" ] || {
        say "Setting up the build ($preset)"
        cmake --preset "$preset" >build/configure.log 2>&1 || { tail -n 20 build/configure.log >&2; fail "cmake failed; see build/configure.log"; }
    }
    say "Building ($preset)"
    cmake --build "build/$preset" --target "$@" || fail "The build failed; the first error above tells where."
}

mkdir -p build
alone install_packages $(sed '/^#/d' tools/packages)
