package com.ranvik.device.time

import java.io.IOException
import java.net.DatagramPacket
import java.net.DatagramSocket
import java.net.InetAddress
import java.net.InetSocketAddress
import java.net.SocketTimeoutException
import java.nio.ByteBuffer
import java.security.SecureRandom
import java.util.concurrent.ExecutionException
import java.util.concurrent.FutureTask
import java.util.concurrent.TimeUnit
import java.util.concurrent.TimeoutException
import kotlin.concurrent.thread

/** The device's two clocks: the one that people set, and one that only runs on, also while the phone sleeps. */
interface DeviceClock {
  fun timeMs(): Long
  fun elapsedNanos(): Long
}

/** `offsetMs` is the device's clock minus the network's time, `atMs` the device's time when that held. */
data class NetworkTime(val offsetMs: Double, val roundTripMs: Double, val atMs: Long)

/** One answer: the network's time at a moment of the clock that only runs on. */
internal class TimeAnswer(val networkMs: Double, val elapsedNanos: Long, val roundTripMs: Double)

private const val PORT = 123
private const val PACKET_BYTES = 48
/** Version 4, asked by a client. */
private const val QUESTION: Byte = 0x23
private const val MODE_SERVER = 4
private const val LEAP_UNKNOWN = 3
private val STRATA = 1..15
private const val SECONDS_1900_TO_1970 = 2_208_988_800L
private const val ERA_SECONDS = 1L shl 32

/** The server answers, but not with a time: it has none, or it wants to be left alone. */
private class NoTimeException(host: String) : IOException("$host gives no time.")

/**
 * Asks a network time server so many times, one question after the other, and takes the answer that was quickest on
 * its way. Each answer may take `timeoutMs`. Fails with "timed out" when none came in time.
 */
fun askNetworkTime(host: String, count: Int, timeoutMs: Int, clock: DeviceClock, port: Int = PORT): NetworkTime {
  val server = InetSocketAddress(findServer(host, timeoutMs), port)
  val answers = mutableListOf<TimeAnswer>()
  var failure: IOException = SocketTimeoutException("$host timed out.")
  DatagramSocket().use { socket ->
    // Connected, it takes packets of this server alone.
    socket.connect(server)
    for (question in 1..count) {
      try {
        answers += ask(socket, host, timeoutMs, clock)
      } catch (error: SocketTimeoutException) {
        // Whoever has answered before and is silent now has had enough questions.
        if (answers.isNotEmpty()) break
      } catch (error: IOException) {
        failure = error
        break
      }
    }
  }
  val best = answers.minByOrNull { it.roundTripMs } ?: throw failure
  // Somebody may have set the device's clock since the answer came; the offset holds for the clock as it is now.
  val atMs = clock.timeMs()
  val networkMs = best.networkMs + (clock.elapsedNanos() - best.elapsedNanos) / 1e6
  return NetworkTime(atMs - networkMs, best.roundTripMs, atMs)
}

/** Looking up a name can't be broken off and may take half a minute on a bad network. */
private fun findServer(host: String, timeoutMs: Int): InetAddress {
  val search = FutureTask { InetAddress.getByName(host) }
  thread(isDaemon = true, name = "time server") { search.run() }
  try {
    return search.get(timeoutMs.toLong(), TimeUnit.MILLISECONDS)
  } catch (error: TimeoutException) {
    throw SocketTimeoutException("$host timed out.")
  } catch (error: ExecutionException) {
    throw IOException("$host was not found.", error.cause)
  }
}

private fun ask(socket: DatagramSocket, host: String, timeoutMs: Int, clock: DeviceClock): TimeAnswer {
  // The server repeats it, which ties the answer to this question. It tells nothing of the device's clock.
  val mark = SecureRandom().nextLong()
  val question = ByteBuffer.allocate(PACKET_BYTES).put(0, QUESTION).putLong(40, mark)
  val askedAt = clock.elapsedNanos()
  socket.send(DatagramPacket(question.array(), PACKET_BYTES))
  while (true) {
    val leftMs = timeoutMs - (clock.elapsedNanos() - askedAt) / 1_000_000
    if (leftMs <= 0) throw SocketTimeoutException("$host timed out.")
    socket.soTimeout = leftMs.toInt()
    val packet = DatagramPacket(ByteArray(PACKET_BYTES), PACKET_BYTES)
    socket.receive(packet)
    val arrivedAt = clock.elapsedNanos()
    // A late answer to an earlier question, or no answer at all.
    if (packet.length < PACKET_BYTES || ByteBuffer.wrap(packet.data).getLong(24) != mark) continue
    return readAnswer(packet.data, askedAt, arrivedAt) ?: throw NoTimeException(host)
  }
}

/** Null when the server says that it doesn't know the time, or contradicts itself. */
internal fun readAnswer(packet: ByteArray, askedAt: Long, arrivedAt: Long): TimeAnswer? {
  val answer = ByteBuffer.wrap(packet)
  val head = answer.get(0).toInt() and 0xff
  if (head and 7 != MODE_SERVER || head shr 6 == LEAP_UNKNOWN || answer.get(1).toInt() !in STRATA) return null
  if (answer.getLong(40) == 0L) return null
  val receivedMs = readTime(answer.getLong(32))
  val sentMs = readTime(answer.getLong(40))
  val waitedMs = (arrivedAt - askedAt) / 1e6
  val heldMs = sentMs - receivedMs
  // Clocks count in steps, so a server next door may seem to have held it for longer than it was away.
  if (heldMs < 0 || heldMs > waitedMs + 1) return null
  val roundTripMs = maxOf(0.0, waitedMs - heldMs)
  return TimeAnswer(sentMs + roundTripMs / 2, arrivedAt, roundTripMs)
}

/** Seconds since 1900 and their fraction, as ms since 1970. The count of seconds begins anew in 2036. */
internal fun readTime(timestamp: Long): Double {
  val seconds = timestamp ushr 32
  val era = if (seconds < ERA_SECONDS / 2) ERA_SECONDS else 0
  val fraction = (timestamp and 0xffffffffL).toDouble() / ERA_SECONDS
  return (seconds + era - SECONDS_1900_TO_1970 + fraction) * 1000
}
