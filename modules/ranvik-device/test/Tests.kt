package com.ranvik.device

import kotlin.system.exitProcess

/** Runs the rules that need no phone. A test is a name and what must not fail. */
fun main() {
  val tests = satelliteTimeTests + networkTimeTests + nmeaTests + receiverSessionTests
  val failed = tests.count { (name, test) ->
    val failure = runCatching(test).exceptionOrNull()
    if (failure != null) println("$name:\n  ${failure.stackTraceToString().lines().take(8).joinToString("\n  ")}")
    failure != null
  }
  println("${tests.size - failed} passed, $failed failed")
  exitProcess(if (failed == 0) 0 else 1)
}

/** One test for each row of a table. */
fun <Row> table(vararg rows: Pair<String, Row>, test: (Row) -> Unit): List<Pair<String, () -> Unit>> =
  rows.map { (name, row) -> name to { test(row) } }

fun at(time: String): Long = java.time.Instant.parse(time).toEpochMilli()
