# Functions of ./play, ./test and tools/build.sh for limited memory and disk space

# Number of parallel compilers or tests: at most $1, and one per available gigabyte of memory
parallel_jobs() { awk -v most="$1" '/^MemAvailable/ { n = int($2 / 1e6); print n < 1 ? 1 : n < most ? n : most }' /proc/meminfo; }

killed_for_memory() { sed -n 's/^oom_kill //p' /proc/vmstat; }
killed_before=$(killed_for_memory)

# Prints advice when the disk is full, or when the system killed a program for lack of memory.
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

# Use as `trap explain EXIT`, so that the advice is the last line after a failure.
explain() { [ $? = 0 ] || shortage >&2; }
