package com.ranvik.device

import com.ranvik.device.time.DeviceClock
import com.ranvik.device.time.NetworkTime
import com.ranvik.device.time.askNetworkTime
import com.ranvik.device.time.readTime
import java.io.IOException
import java.net.DatagramPacket
import java.net.DatagramSocket
import java.net.InetAddress
import java.nio.ByteBuffer
import kotlin.concurrent.thread
import kotlin.math.abs
import kotlin.test.assertEquals
import kotlin.test.assertFailsWith
import kotlin.test.assertTrue

private const val LIMIT_MS = 400
private const val AHEAD_MS = 90_000L
private const val SECONDS_TO_1970 = 2_208_988_800L

/** A phone whose clock is a minute and a half ahead. */
private val phone = object : DeviceClock {
  override fun timeMs() = System.currentTimeMillis() + AHEAD_MS
  override fun elapsedNanos() = System.nanoTime()
}

private fun timestamp(timeMs: Long): Long =
  (timeMs / 1000 + SECONDS_TO_1970 shl 32) or ((timeMs % 1000 shl 32) / 1000)

/** A server that knows the time; `change` may spoil its answer. */
private fun answerTo(question: ByteArray, change: ByteBuffer.() -> Unit = {}): ByteArray {
  val now = timestamp(System.currentTimeMillis())
  val answer = ByteBuffer.allocate(48).put(0, 0x24).put(1, 2)
  answer.putLong(24, ByteBuffer.wrap(question).getLong(40)).putLong(32, now).putLong(40, now)
  return answer.apply(change).array()
}

private class Server(val questions: MutableList<ByteArray> = mutableListOf())

/** Asks a server of the test's own, which does as told with its nth question. */
private fun ask(behave: Server.(question: Int, send: (ByteArray) -> Unit) -> Unit): Pair<NetworkTime, Int> {
  DatagramSocket(0, InetAddress.getLoopbackAddress()).use { socket ->
    val server = Server()
    thread(isDaemon = true) {
      while (!socket.isClosed) {
        try {
          val packet = DatagramPacket(ByteArray(48), 48).also(socket::receive)
          server.questions += packet.data
          server.behave(server.questions.size) { socket.send(DatagramPacket(it, it.size, packet.socketAddress)) }
        } catch (error: IOException) {
          return@thread
        }
      }
    }
    val host = InetAddress.getLoopbackAddress().hostAddress
    return askNetworkTime(host, 4, LIMIT_MS, phone, socket.localPort) to server.questions.size
  }
}

private fun assertRight(time: NetworkTime) = assertTrue(abs(time.offsetMs - AHEAD_MS) < 75, "offset ${time.offsetMs}")

val networkTimeTests: List<Pair<String, () -> Unit>> = listOf(
  "the quickest of four answers counts" to {
    val (time, questions) = ask { question, send ->
      val answer = answerTo(this.questions.last())
      // Late on its way back, so that its time is wrong by half of the delay.
      if (question != 3) Thread.sleep(200)
      send(answer)
    }
    assertEquals(4, questions)
    assertTrue(time.roundTripMs < 150, "round trip ${time.roundTripMs}")
    assertRight(time)
  },
  "an answer that comes too late is not taken for the next one's" to {
    val (time) = ask { question, send ->
      if (question == 1) return@ask
      // The first question's answer, an hour wrong, just before the right one.
      send(answerTo(questions.first()) { putLong(40, timestamp(System.currentTimeMillis() - 3_600_000)) })
      send(answerTo(questions.last()))
    }
    assertRight(time)
  },
  "a server that falls silent after an answer is left alone" to {
    val (time, questions) = ask { question, send -> if (question == 1) send(answerTo(this.questions.last())) }
    assertEquals(2, questions)
    assertRight(time)
  },
  "no time in the year 2036 is taken for 1900" to {
    assertEquals(at("2036-02-07T06:28:16Z").toDouble(), readTime(0))
    assertEquals(at("2036-02-07T06:28:15Z").toDouble(), readTime(0xffffffffL shl 32))
  },
) + table<Pair<(ByteArray) -> ByteArray?, String>>(
  "a silent server" to ({ _: ByteArray -> null } to "timed out"),
  "an answer without the question's mark" to ({ it: ByteArray -> answerTo(it) { putLong(24, 7) } } to "timed out"),
  "half an answer" to ({ it: ByteArray -> answerTo(it).copyOf(40) } to "timed out"),
  "a server that wants to be left alone" to ({ it: ByteArray -> answerTo(it) { put(1, 0) } } to "no time"),
  "a server that has lost its own time" to ({ it: ByteArray -> answerTo(it) { put(0, 0xe4.toByte()) } } to "no time"),
  "a server that held the question for longer than it was away" to
    ({ it: ByteArray -> answerTo(it) { putLong(32, getLong(32) - (5L shl 32)) } } to "no time"),
) { (answer, message) ->
  val error = assertFailsWith<IOException> { ask { _, send -> answer(questions.last())?.let(send) } }
  assertTrue(message in error.message.orEmpty(), error.message)
}
