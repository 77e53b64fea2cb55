# What the commands at the root share; they source it and then stand in the root folder.

cd "$(dirname "$(readlink -f "${BASH_SOURCE[0]}")")/.." || exit
if [ ! -w . ]; then
    echo "$PWD belongs to $(stat -c %U .) and can't be written. Make a clone of your own: git clone $PWD"
    exit 1
fi

# Runs a command as one line with the time it took. What it printed shows only if it fails.
step() {
    local title=$1 log start=${EPOCHREALTIME/[.,]/} status tenths
    shift
    log=$(mktemp)
    printf '%-34s' "$title"
    "$@" </dev/null 2>&1 | tee "$log" | show_progress "$title"
    status=${PIPESTATUS[0]}
    tenths=$(((${EPOCHREALTIME/[.,]/} - start) / 100000))
    [ -t 1 ] && printf '\r%-34s' "$title"
    if [ "$status" = 0 ]; then
        printf '%5d.%d s\n' $((tenths / 10)) $((tenths % 10))
    else
        printf ' failed\n'
        grep -avE '^\[[0-9]+/[0-9]+\] |^ +Start +[0-9]+: | Passed +[0-9.]+ sec$' "$log"
    fi
    rm -f "$log"
    return "$status"
}

# Shows how far the build or the tests are, on a terminal.
show_progress() {
    local line
    while IFS= read -r line; do
        if [ -t 1 ] && [[ $line =~ ^\ *\[?([0-9]+/[0-9]+) ]]; then
            printf '\r%-34s%9s' "$1" "${BASH_REMATCH[1]}"
        fi
    done
}

# Installs the packages of packages.txt that are missing; with "long" also those that only ./check long needs.
install_packages() {
    local last='^# Only for' wanted missing root=
    [ "${1-}" = long ] && last='^$^'
    wanted=$(sed "/$last/,\$d; s/#.*//" cmake/packages.txt)
    if ! command -v dpkg-query >/dev/null; then
        echo "Not a Debian system: if the build misses something, see cmake/packages.txt"
        return
    fi
    # shellcheck disable=SC2086
    missing=$(comm -23 <(printf '%s\n' $wanted | sort) \
        <(dpkg-query -W -f '${db:Status-Status} ${Package}\n' $wanted 2>/dev/null | sed -n 's/^installed //p' | sort))
    [ -n "$missing" ] || return 0
    missing=${missing//$'\n'/ }
    if [ "$(id -u)" != 0 ]; then
        root=sudo
        if ! sudo -v 2>/dev/null; then
            echo "Packages are missing. Run this as root, then start again: apt-get install $missing"
            exit 1
        fi
    fi
    step "Refreshing the package lists" $root apt-get update
    # shellcheck disable=SC2086
    step "Installing packages ($(wc -w <<<"$missing"))" \
        $root env DEBIAN_FRONTEND=noninteractive apt-get install -y --no-install-recommends $missing || exit 1
}

# Builds a preset, or only the targets given behind it. Configures it first if it is new, the presets have changed
# or the clone has moved. One build at a time.
build() {
    local preset=$1
    shift
    mkdir -p build
    (
        flock 9
        if ! [ "build/$preset/build.ninja" -nt CMakePresets.json ] ||
            ! grep -qxF "CMAKE_HOME_DIRECTORY:INTERNAL=$PWD" "build/$preset/CMakeCache.txt"; then
            cmake --fresh --preset "$preset" || exit
        fi
        cmake --build --preset "$preset" "$@"
    ) 9>>build/lock
}
