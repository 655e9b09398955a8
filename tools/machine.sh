# For ./play, ./test and tools/build.sh: how much this machine can do at once, and what it is short of.

# So many compilers or tests, unless they would need more memory than there is: a gigabyte each.
at_once() { awk -v most="$1" '/^MemAvailable/ { n = int($2 / 1e6); print n < 1 ? 1 : n < most ? n : most }' /proc/meminfo; }

killed_for_memory() { sed -n 's/^oom_kill //p' /proc/vmstat; }
killed_before=$(killed_for_memory)

# Says what to do when the disk is full, or a program was killed for want of memory.
shortage() {
  local folder left place
  for folder in "$(dirname "${BASH_SOURCE[0]}")" "${TMPDIR:-/tmp}" ~; do
    read -r left place < <(df --output=avail,target "$folder" 2> /dev/null | tail -n 1)
    [ "${left:-500000}" -ge 500000 ] && continue
    echo "The disk is full, or nearly: $((left / 1024)) MB are left on $place. Make room, and run this again."
    return
  done
  [ "$(killed_for_memory)" = "$killed_before" ] ||
    echo "The system ended a program for want of memory. Close others, and run this again: it goes on from here."
}

# trap explain EXIT: it is the last line of what fails.
explain() { [ $? = 0 ] || shortage >&2; }
