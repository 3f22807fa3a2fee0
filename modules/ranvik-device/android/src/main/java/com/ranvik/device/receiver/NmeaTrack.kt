package com.ranvik.device.receiver

import com.ranvik.device.time.inPresentPeriod
import java.util.GregorianCalendar
import java.util.TimeZone
import kotlin.math.roundToLong

/** A position of the receiver, with what it knows of its way. */
data class ReceiverPoint(
  val timeMs: Long,
  val lat: Double,
  val lng: Double,
  val speedMps: Double?,
  val bearingDeg: Double?,
  val accuracyM: Double?,
)

private const val MPS_PER_KNOT = 0.514444
/** What a dilution of 1 stands for with an ordinary receiver, in metres. */
private const val METRES_PER_DILUTION = 4
private const val DAY_MS = 24 * 3600 * 1000L
/** Some receivers turn the page of their calendar a moment after midnight. */
private const val LATE_DATE_MS = 10_000
/** So many GGA in a row without RMC: this receiver sends none. */
private const val GGA_ALONE = 3

/** Positions that don't come from satellites: by hand, simulated, reckoned on without a signal, invalid. */
private const val NO_SATELLITES_MODES = "MSEN"
private val NO_SATELLITES_QUALITIES = setOf(0, 6, 7, 8)

/**
 * Makes points of one connection's sentences. RMC has all that a point needs; GGA adds how exact it is, and gives the
 * points where a receiver sends no RMC. Its day is then the last one named, or that of the phone's clock.
 */
class NmeaTrack(private val phoneTimeMs: () -> Long) {
  private var lastTimeMs: Long? = null
  private var lastPointMs: Long? = null
  private var accuracyM: Double? = null
  private var ggaInRow = 0

  fun take(fields: List<String>): ReceiverPoint? {
    // Two letters say which satellites, three what the sentence tells.
    if (fields[0].length != 5) return null
    return when (fields[0].substring(2)) {
      "RMC" -> takeMovement(fields)
      "GGA" -> takePosition(fields)
      "ZDA" -> takeDate(fields)
      else -> null
    }
  }

  private fun takeMovement(fields: List<String>): ReceiverPoint? {
    ggaInRow = 0
    val mode = fields.getOrNull(12).orEmpty()
    if (fields.getOrNull(2) != "A" || (mode.isNotEmpty() && mode in NO_SATELLITES_MODES)) return null
    val timeOfDay = readTimeOfDay(fields[1]) ?: return null
    val date = fields.getOrNull(9).orEmpty()
    val day = if (date.length == 6) readDay(date.take(2), date.substring(2, 4), "20" + date.takeLast(2)) else null
    val speed = fields.getOrNull(7).toNumber()?.takeIf { it >= 0 }
    return point(
      at = timeOf(day, timeOfDay),
      place = fields.drop(3),
      speedMps = speed?.times(MPS_PER_KNOT),
      bearingDeg = fields.getOrNull(8).toNumber()?.takeIf { it in 0.0..360.0 },
    )
  }

  private fun takePosition(fields: List<String>): ReceiverPoint? {
    ggaInRow += 1
    val quality = fields.getOrNull(6)?.toIntOrNull() ?: 0
    val found = quality !in NO_SATELLITES_QUALITIES
    accuracyM = fields.getOrNull(8).toNumber()?.takeIf { found && it > 0 }?.times(METRES_PER_DILUTION)
    if (!found || ggaInRow <= GGA_ALONE) return null
    val timeOfDay = readTimeOfDay(fields[1]) ?: return null
    return point(timeOf(null, timeOfDay), fields.drop(2), speedMps = null, bearingDeg = null)
  }

  private fun takeDate(fields: List<String>): ReceiverPoint? {
    val timeOfDay = fields.getOrNull(1)?.let(::readTimeOfDay)
    val day = if (fields.size > 4) readDay(fields[2], fields[3], fields[4]) else null
    if (timeOfDay != null && day != null) lastTimeMs = timeOf(day, timeOfDay)
    return null
  }

  private fun point(at: Long, place: List<String>, speedMps: Double?, bearingDeg: Double?): ReceiverPoint? {
    lastTimeMs = at
    val lat = readDegrees(place.getOrNull(0), place.getOrNull(1), "NS", 90)
    val lng = readDegrees(place.getOrNull(2), place.getOrNull(3), "EW", 180)
    // Receivers that hear several constellations may tell the same fix for each of them.
    if (lat == null || lng == null || at == lastPointMs) return null
    lastPointMs = at
    return ReceiverPoint(at, lat, lng, speedMps, bearingDeg, accuracyM)
  }

  private fun timeOf(day: Long?, timeOfDay: Long): Long {
    val last = lastTimeMs
    if (day == null) {
      val near = last ?: phoneTimeMs()
      return near + Math.floorMod(timeOfDay - near + DAY_MS / 2, DAY_MS) - DAY_MS / 2
    }
    val time = inPresentPeriod(day + timeOfDay)
    val dateIsLate = timeOfDay < LATE_DATE_MS && last != null && time < last - DAY_MS / 2
    return if (dateIsLate) time + DAY_MS else time
  }
}

/** hhmmss with an optional fraction, as ms since midnight. A leap second is the 60th. */
internal fun readTimeOfDay(field: String): Long? {
  if (field.length < 6) return null
  val hours = field.substring(0, 2).toIntOrNull() ?: return null
  val minutes = field.substring(2, 4).toIntOrNull() ?: return null
  val seconds = field.substring(4).toNumber() ?: return null
  if (hours !in 0..23 || minutes !in 0..59 || seconds < 0 || seconds >= 61) return null
  return (hours * 60L + minutes) * 60_000 + (seconds * 1000).roundToLong()
}

/** A receiver that has just been switched on may name a year of the last century; then it doesn't know the date yet. */
private val YEARS = 2000..2079

/** Midnight of a date, ms since 1970; null when there is no such day. */
private fun readDay(day: String, month: String, year: String): Long? {
  val fullYear = year.toIntOrNull()?.takeIf { it in YEARS } ?: return null
  val calendar = GregorianCalendar(TimeZone.getTimeZone("UTC"))
  calendar.clear()
  calendar.isLenient = false
  return try {
    calendar.set(fullYear, (month.toIntOrNull() ?: return null) - 1, day.toIntOrNull() ?: return null)
    calendar.timeInMillis
  } catch (error: IllegalArgumentException) {
    null
  }
}

/** Degrees and minutes in one number (4005.1234 is 40° 5.1234'), and the side of the globe. */
internal fun readDegrees(value: String?, side: String?, sides: String, limit: Int): Double? {
  val number = value.toNumber()?.takeIf { it >= 0 } ?: return null
  if (side == null || side.length != 1 || side !in sides) return null
  val whole = (number / 100).toInt()
  val minutes = number - whole * 100
  val degrees = whole + minutes / 60
  if (minutes >= 60 || degrees > limit) return null
  return if (side[0] == sides[0]) degrees else -degrees
}

/** Digits alone: Kotlin would read "NaN" and "1e9" as numbers, too. */
private fun String?.toNumber(): Double? =
  this?.takeIf { it.isNotEmpty() && it.all { char -> char in '0'..'9' || char == '.' || char == '-' } }?.toDoubleOrNull()
