package com.ranvik.device

import com.ranvik.device.time.WEEK_ROLLOVER_MS
import com.ranvik.device.time.deviceTimeOfFix
import com.ranvik.device.time.inPresentPeriod
import kotlin.test.assertEquals

private val NOW = at("2026-11-12T08:00:00Z")
private const val SECOND = 1_000_000_000L

val satelliteTimeTests = table(
  "a right time stays" to NOW,
  "one period behind" to NOW - WEEK_ROLLOVER_MS,
  "two periods behind" to NOW - 2 * WEEK_ROLLOVER_MS,
) { assertEquals(NOW, inPresentPeriod(it)) } + table(
  "a fix of two seconds ago" to (98 * SECOND to NOW - 2000),
  "a fix stamped with a clock that stops in the phone's sleep" to (SECOND to NOW),
  "a fix from the future" to (101 * SECOND to NOW),
) { (fixElapsed, expected) -> assertEquals(expected, deviceTimeOfFix(NOW, 100 * SECOND, fixElapsed)) }
