package com.ranvik.device

import com.ranvik.device.receiver.NmeaSentences
import com.ranvik.device.receiver.NmeaTrack
import com.ranvik.device.receiver.ReceiverPoint
import java.io.File
import kotlin.test.assertEquals

private val PHONE_TIME = at("2026-11-12T23:59:00Z")

fun sentence(body: String): String = "$$body*%02X\r\n".format(body.fold(0) { sum, char -> sum xor char.code })

fun movement(time: String, date: String = "121126", place: String = "4005.1000,N,09436.0000,E"): String =
  sentence("GNRMC,$time,A,$place,10.0,90.0,$date,,,A")

private fun position(time: String, quality: Int = 1) =
  sentence("GNGGA,$time,4005.1000,N,09436.0000,E,$quality,08,0.9,1100.0,M,,M,,")

fun pointsOf(stream: String, phoneTime: Long = PHONE_TIME): List<ReceiverPoint> {
  val sentences = NmeaSentences()
  val track = NmeaTrack { phoneTime }
  return stream.toByteArray().toList().mapNotNull { byte -> sentences.take(byte.toInt() and 0xff)?.let(track::take) }
}

private fun timesOf(stream: String) = pointsOf(stream).map { java.time.Instant.ofEpochMilli(it.timeMs).toString() }

private fun recorded(name: String) = File("modules/ranvik-device/test/receivers/$name.nmea").readText()

val nmeaTests = listOf<Pair<String, () -> Unit>>(
  "a point has the speed of one sentence and the accuracy of the other" to {
    val point = pointsOf(position("080000.25") + movement("080000.25")).single()
    val expected = ReceiverPoint(at("2026-11-12T08:00:00.250Z"), 40.085, 94.6, 5.14444, 90.0, 3.6)
    assertEquals(expected, point.copy(speedMps = Math.round(point.speedMps!! * 1e5) / 1e5))
  },
  "south and west are negative" to {
    val point = pointsOf(movement("080000", place = "4005.1000,S,09436.0000,W")).single()
    assertEquals(-40.085 to -94.6, point.lat to point.lng)
  },
) + table(
  "a receiver that sends RMC alone, between ships' messages" to
    (recorded("movementOnly") to listOf("2029-03-17T19:49:07Z", "2029-03-17T19:49:08Z")),
  "a receiver that was just switched on, in 1980 and at the pole" to
    (recorded("switchedOn") to listOf("2028-04-08T08:14:36Z")),
  "a receiver that names its constellations by turns" to (
    recorded("severalConstellations") to
      listOf("2029-07-21T13:56:51.997Z", "2029-07-21T13:56:54.997Z", "2029-07-21T13:56:55.997Z")
    ),
  "the same fix told for two constellations" to
    (movement("080000") + movement("080000").replace("GN", "GP") to listOf("2026-11-12T08:00:00Z")),
  "1,024 weeks in the past" to (movement("080000", "290307") to listOf("2026-11-12T08:00:00Z")),
  "the date turns a second late" to (
    movement("235959") + movement("000000") + movement("000001", "131126") to
      listOf("2026-11-12T23:59:59Z", "2026-11-13T00:00:00Z", "2026-11-13T00:00:01Z")
    ),
  "a leap second" to (movement("235960") to listOf("2026-11-13T00:00:00Z")),
  "without RMC positions count, over midnight, by the phone's date" to (
    listOf("235955", "235956", "235957", "235959", "000000").joinToString("") { position(it) } to
      listOf("2026-11-12T23:59:59Z", "2026-11-13T00:00:00Z")
    ),
  "without RMC, with a date of its own" to (
    sentence("GPZDA,080000.00,01,02,2027,00,00") + (1..4).joinToString("") { position("08000$it") } to
      listOf("2027-02-01T08:00:04Z")
    ),
  "half a sentence, and the next one" to
    (movement("080000").take(30) + movement("080001") to listOf("2026-11-12T08:00:01Z")),
  "a changed digit" to (movement("080000").replace("4005", "4105") to emptyList()),
  "binary data" to ("\u0002\$GNRMC\u0000\u0007*00\$*" + movement("080000") to listOf("2026-11-12T08:00:00Z")),
  "a place off the globe" to (movement("080000", place = "9105.1000,N,09436.0000,E") to emptyList()),
  "no place" to (movement("080000", place = ",,,") to emptyList()),
  "reckoned on without a signal" to (sentence("GNRMC,080000,A,4005.1,N,09436.0,E,1,2,121126,,,E") to emptyList()),
) { (stream, times) -> assertEquals(times, timesOf(stream)) }
