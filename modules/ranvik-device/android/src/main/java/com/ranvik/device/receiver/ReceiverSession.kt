package com.ranvik.device.receiver

import java.io.Closeable
import java.io.IOException
import java.io.InputStream
import java.util.Timer
import java.util.concurrent.CountDownLatch
import java.util.concurrent.TimeUnit
import kotlin.concurrent.schedule
import kotlin.concurrent.thread

/** A paired device with a serial port, maybe a receiver. */
interface SerialDevice {
  val id: String
  val name: String
  fun line(): SerialLine
}

/** Closing it ends whatever waits for it. */
interface SerialLine : Closeable {
  /** Waits until the connection stands. */
  fun open(): InputStream
}

data class SessionLimits(
  /** How long a device may take to answer the call. */
  val connectMs: Long = 15_000,
  /** A line that is silent for so long is dead, or its device speaks another language. */
  val silenceMs: Long = 8_000,
  val retryMs: Long = 3_000,
)

/** What the session is doing, in the words of the app's `SourceStatus`. */
data class SessionStatus(val state: String, val receiver: String? = null, val lastError: String? = null)

/** After a lost connection its receiver is called so many times before others get their turn. */
private const val CALLS_BEFORE_OTHERS = 3

/**
 * Tries the paired devices until one speaks NMEA, gives its points, and connects again whenever the line drops, until
 * it is closed. `known` is the id of the receiver that was there last time.
 */
class ReceiverSession(
  private val devices: () -> List<SerialDevice>,
  private var known: String?,
  private val phoneTimeMs: () -> Long,
  private val limits: SessionLimits = SessionLimits(),
  /** A device turned out to be a receiver. */
  private val onReceiver: (SerialDevice) -> Unit,
  private val onPoint: (ReceiverPoint) -> Unit,
  /** All devices were tried once, and none is a receiver. */
  private val onNoneFound: (reason: String) -> Unit,
) : Closeable {
  @Volatile
  var status = SessionStatus("starting")
    private set

  private val closed = CountDownLatch(1)
  private val isClosed get() = closed.count == 0L
  private val timer = Timer("receiver guard", true)

  /** The line in use, and when it has been silent for too long. */
  @Volatile
  private var line: SerialLine? = null

  @Volatile
  private var deadlineNanos = 0L

  fun start() {
    timer.schedule(limits.silenceMs / 4, limits.silenceMs / 4) {
      if (System.nanoTime() - deadlineNanos > 0) line?.closeQuietly()
    }
    thread(isDaemon = true, name = "receiver") { run() }
  }

  override fun close() {
    closed.countDown()
    timer.cancel()
    line?.closeQuietly()
    status = SessionStatus("stopped")
  }

  private fun run() {
    // In the first round all get their turn.
    var failedCalls = CALLS_BEFORE_OTHERS
    while (!isClosed) {
      try {
        val all = devices().sortedByDescending { it.id == known }
        val called = if (failedCalls < CALLS_BEFORE_OTHERS) all.filter { it.id == known }.ifEmpty { all } else all
        if (called.any(::listen)) {
          failedCalls = 0
        } else {
          failedCalls += 1
          report(if (all.isEmpty()) NONE_PAIRED else NONE_ANSWERS)
          if (called.size == all.size) onNoneFound(status.lastError ?: NONE_ANSWERS)
        }
      } catch (error: Exception) {
        // Bluetooth was switched off, its permission withdrawn, or a phone has ideas of its own. It may come back.
        report(error.message ?: NONE_ANSWERS)
        onNoneFound(error.message ?: NONE_ANSWERS)
      }
      closed.await(limits.retryMs, TimeUnit.MILLISECONDS)
    }
  }

  /** Stays with a device as long as it speaks NMEA; false when it never did. */
  private fun listen(device: SerialDevice): Boolean {
    if (isClosed) return false
    var heard = false
    var called: SerialLine? = null
    try {
      val line = device.line()
      called = line
      allow(limits.connectMs)
      this.line = line
      // Closed in between, nobody else would let go of it.
      if (isClosed) return false
      val stream = line.open().buffered()
      allow(limits.silenceMs)
      val sentences = NmeaSentences()
      val track = NmeaTrack(phoneTimeMs)
      while (!isClosed) {
        val byte = stream.read()
        if (byte < 0) break
        val fields = sentences.take(byte) ?: continue
        allow(limits.silenceMs)
        if (!heard) {
          heard = true
          known = device.id
          status = SessionStatus("starting", device.name)
          onReceiver(device)
        }
        val point = track.take(fields) ?: continue
        if (isClosed) break
        status = SessionStatus("running", device.name)
        onPoint(point)
      }
    } catch (error: IOException) {
      // Out of reach, switched off, or closed by the guard.
    } finally {
      line = null
      called?.closeQuietly()
    }
    if (heard) report("和接收机“${device.name}”的连接断了，正在重新连接。", device.name)
    return heard
  }

  private fun allow(ms: Long) {
    deadlineNanos = System.nanoTime() + ms * 1_000_000
  }

  private fun report(lastError: String, receiver: String? = status.receiver) {
    if (!isClosed) status = SessionStatus("starting", receiver, lastError)
  }
}

private const val NONE_PAIRED = "还没有配对的蓝牙接收机。请先在手机的蓝牙设置里配对。"
private const val NONE_ANSWERS = "没有连上接收机。请确认它开着，就在手机旁边。"

private fun Closeable.closeQuietly() {
  try {
    close()
  } catch (error: Exception) {
    // It is gone already. Some phones say so with other exceptions, which would end the app on the guard's thread.
  }
}
