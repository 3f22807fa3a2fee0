package com.ranvik.device

import com.ranvik.device.receiver.ReceiverSession
import com.ranvik.device.receiver.SerialDevice
import com.ranvik.device.receiver.SerialLine
import com.ranvik.device.receiver.SessionLimits
import java.io.IOException
import java.io.InputStream
import java.util.concurrent.CountDownLatch
import java.util.concurrent.LinkedBlockingQueue
import java.util.concurrent.TimeUnit
import kotlin.test.assertEquals
import kotlin.test.assertTrue

private val LIMITS = SessionLimits(connectMs = 400, silenceMs = 400, retryMs = 20)

/** A device whose nth call goes as told: it gives a stream, or throws. */
private class Device(override val id: String, val answer: Line.(call: Int) -> InputStream) : SerialDevice {
  override val name = id
  var calls = 0

  inner class Line : SerialLine {
    val closed = CountDownLatch(1)
    override fun open() = answer(++calls)
    override fun close() = closed.countDown()

    /** Says this, then nothing more until somebody hangs up. */
    fun saying(text: String) = object : InputStream() {
      private val bytes = text.byteInputStream()
      override fun read(): Int = bytes.read().also { if (it < 0) hang() }
      override fun read(to: ByteArray, offset: Int, length: Int) =
        bytes.read(to, offset, length).also { if (it < 0) hang() }
    }

    fun hang(): Nothing {
      closed.await()
      throw IOException("closed")
    }
  }

  override fun line() = Line()
}

private class Run(vararg devices: Device, known: String? = null) {
  val events = LinkedBlockingQueue<String>()
  val session = ReceiverSession(
    devices = { devices.toList() },
    known = known,
    phoneTimeMs = System::currentTimeMillis,
    limits = LIMITS,
    onReceiver = { events += "receiver ${it.name}" },
    onPoint = { events += "point" },
    onNoneFound = { events += "none" },
  ).also { it.start() }

  fun next(): String? = events.poll(3, TimeUnit.SECONDS)
}

private fun run(vararg devices: Device, known: String? = null, test: Run.() -> Unit) {
  val run = Run(*devices, known = known)
  try {
    run.test()
  } finally {
    run.session.close()
  }
}

val receiverSessionTests = listOf<Pair<String, () -> Unit>>(
  "the one that speaks NMEA is found behind others that are out of reach, silent, or talk of something else" to {
    run(
      Device("gone") { throw IOException("out of reach") },
      Device("asleep") { hang() },
      Device("headset") { saying("AT+BRSF=20\r") },
      Device("receiver") { saying(movement("080000")) },
    ) {
      assertEquals(listOf("receiver receiver", "point"), List(2) { next() })
      assertEquals("running", session.status.state)
    }
  },
  "a dropped line is said and called again, without trying the others" to {
    val other = Device("other") { throw IOException("out of reach") }
    var told: String? = null
    lateinit var session: ReceiverSession
    val receiver = Device("receiver") { call ->
      if (call == 2) told = session.status.lastError
      when (call) {
        2, 3 -> throw IOException("out of reach")
        else -> movement("08000$call").byteInputStream()
      }
    }
    run(other, receiver) {
      session = this.session
      assertEquals(listOf("receiver receiver", "point"), List(2) { next() })
      assertEquals("receiver receiver", next())
      assertEquals(1, other.calls)
      assertEquals("和接收机“receiver”的连接断了，正在重新连接。", told)
    }
  },
  "the receiver of the last time is called first" to {
    val other = Device("other") { saying(movement("080000")) }
    run(other, Device("receiver") { saying(movement("080000")) }, known = "receiver") {
      assertEquals("receiver receiver", next())
      assertEquals(0, other.calls)
    }
  },
  "nobody there is an answer, and the search goes on" to {
    run(Device("receiver") { call -> if (call < 3) throw IOException("off") else saying(movement("080000")) }) {
      assertEquals(listOf("none", "none", "receiver receiver"), List(3) { next() })
    }
  },
  "Bluetooth that fails is an answer, and closing ends a call that hangs" to {
    val failing = ReceiverSession({ throw SecurityException("withdrawn") }, null, { 0 }, LIMITS, {}, {}, {})
    failing.start()
    Thread.sleep(50)
    assertEquals("starting" to "withdrawn", failing.status.state to failing.status.lastError)
    failing.close()

    val called = CountDownLatch(1)
    val ended = CountDownLatch(1)
    val hanging = Device("asleep") {
      called.countDown()
      try {
        hang()
      } finally {
        ended.countDown()
      }
    }
    val session = ReceiverSession({ listOf(hanging) }, null, { 0 }, SessionLimits(), {}, {}, {}).also { it.start() }
    called.await()
    session.close()
    assertTrue(ended.await(1, TimeUnit.SECONDS))
    assertEquals("stopped", session.status.state)
  },
)
