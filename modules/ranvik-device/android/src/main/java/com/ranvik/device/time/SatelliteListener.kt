package com.ranvik.device.time

import android.content.Context
import android.location.GnssStatus
import android.location.Location
import android.location.LocationListener
import android.location.LocationManager
import android.os.Bundle
import android.os.Handler
import android.os.Looper
import android.os.SystemClock

private val CONSTELLATIONS = mapOf(
  GnssStatus.CONSTELLATION_BEIDOU to "beidou",
  GnssStatus.CONSTELLATION_GPS to "gps",
  GnssStatus.CONSTELLATION_GLONASS to "glonass",
  GnssStatus.CONSTELLATION_GALILEO to "galileo",
  GnssStatus.CONSTELLATION_QZSS to "qzss",
)

/** The phone's satellite receiver by itself, as Android offers it on every phone, with or without Google's services. */
internal class SatelliteListener(private val context: Context, private val onEvent: (Map<String, Any?>) -> Unit) {
  private val manager = context.getSystemService(Context.LOCATION_SERVICE) as? LocationManager

  @Volatile
  private var listening = false

  /**
   * False when no fixes will come: no permission, no receiver, or it is switched off. In the last case they come by
   * themselves once the user has switched it on.
   */
  @Synchronized
  fun start(): Boolean {
    val manager = manager ?: return false
    try {
      if (!listening) {
        val looper = Looper.getMainLooper()
        manager.requestLocationUpdates(LocationManager.GPS_PROVIDER, 0L, 0f, fixes, looper)
        manager.registerGnssStatusCallback(satellites, Handler(looper))
        listening = true
      }
      return manager.isProviderEnabled(LocationManager.GPS_PROVIDER)
    } catch (error: RuntimeException) {
      // A refused permission is a SecurityException, a phone without a receiver an IllegalArgumentException.
      stop()
      return false
    }
  }

  @Synchronized
  fun stop() {
    listening = false
    try {
      manager?.removeUpdates(fixes)
      manager?.unregisterGnssStatusCallback(satellites)
    } catch (error: RuntimeException) {
      // Nothing was registered.
    }
  }

  private val fixes = object : LocationListener {
    override fun onLocationChanged(location: Location) = deliver { describe(location) }

    // Android 10 and older call these, and crash where they are missing.
    override fun onProviderEnabled(provider: String) = Unit
    override fun onProviderDisabled(provider: String) = Unit

    @Deprecated("Android calls it up to version 9")
    override fun onStatusChanged(provider: String?, status: Int, extras: Bundle?) = Unit
  }

  private val satellites = object : GnssStatus.Callback() {
    override fun onSatelliteStatusChanged(status: GnssStatus) = deliver { describe(status) }
  }

  /** What was on its way when listening stopped may find nobody there. */
  private fun deliver(event: () -> Map<String, Any?>) {
    if (listening) onEvent(event())
  }
}

@Suppress("DEPRECATION") // isFromMockProvider: its successor is missing on older phones.
private fun describe(fix: Location): Map<String, Any?> {
  val at = deviceTimeOfFix(System.currentTimeMillis(), SystemClock.elapsedRealtimeNanos(), fix.elapsedRealtimeNanos)
  return mapOf(
    "kind" to "fix",
    "lat" to fix.latitude,
    "lng" to fix.longitude,
    "altitudeM" to if (fix.hasAltitude()) fix.altitude else null,
    "accuracyM" to if (fix.hasAccuracy()) fix.accuracy.toDouble() else null,
    "bearingDeg" to if (fix.hasBearing()) fix.bearing.toDouble() else null,
    "speedMps" to if (fix.hasSpeed()) fix.speed.toDouble() else null,
    "gpsTime" to fix.time.toDouble(),
    "mocked" to fix.isFromMockProvider,
    "offsetMs" to (at - inPresentPeriod(fix.time)).toDouble(),
    "at" to at.toDouble(),
  )
}

private fun describe(status: GnssStatus): Map<String, Any?> {
  // A satellite that is heard on two frequencies is listed twice.
  val seen = (0 until status.satelliteCount).groupBy { status.getConstellationType(it) to status.getSvid(it) }
  val used = seen.filterValues { signals -> signals.any(status::usedInFix) }
  return mapOf("kind" to "satellites", "usedTotal" to used.size, "visible" to count(seen.keys), "used" to count(used.keys))
}

private fun count(satellites: Set<Pair<Int, Int>>): Map<String, Int> =
  CONSTELLATIONS.entries.associate { (type, name) -> name to satellites.count { it.first == type } }
