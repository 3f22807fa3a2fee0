package com.ranvik.device.time

/** Satellites count weeks modulo 1,024; an old receiver names a time that is whole periods behind. */
const val WEEK_ROLLOVER_MS = 1024L * 7 * 24 * 3600 * 1000

/** 2026-01-01. Nobody drives with this app before it was written, so an earlier time is periods behind. */
private const val EARLIEST_MS = 1_767_225_600_000L

/** A satellite time, moved up by whole periods into the present one. */
fun inPresentPeriod(timeMs: Long): Long {
  if (timeMs >= EARLIEST_MS) return timeMs
  val periods = (EARLIEST_MS - timeMs + WEEK_ROLLOVER_MS - 1) / WEEK_ROLLOVER_MS
  return timeMs + periods * WEEK_ROLLOVER_MS
}

/** Some phones stamp their fixes with another clock than they should; such an age means nothing. */
private const val OLDEST_FIX_NANOS = 10_000_000_000L

/** What the device's clock showed when a fix was made, which may be a while before it is delivered. */
fun deviceTimeOfFix(nowMs: Long, elapsedNanos: Long, fixElapsedNanos: Long): Long {
  val age = elapsedNanos - fixElapsedNanos
  return if (age in 0..OLDEST_FIX_NANOS) nowMs - age / 1_000_000 else nowMs
}
