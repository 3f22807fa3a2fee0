package com.ranvik.device.time

import android.content.Context
import android.content.Intent
import android.os.Process
import android.os.SystemClock
import android.provider.Settings
import expo.modules.kotlin.Promise
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition
import kotlin.concurrent.thread

private const val ON_GNSS = "onGnss"

private object PhoneClock : DeviceClock {
  override fun timeMs() = System.currentTimeMillis()
  override fun elapsedNanos() = SystemClock.elapsedRealtimeNanos()
}

/** Satellite fixes, the right time and a restart of the app. Its face is src/platform/sensors/ranvikTime.ts. */
class RanvikTimeModule : Module() {
  private var satellites: SatelliteListener? = null

  override fun definition() = ModuleDefinition {
    Name("RanvikTime")
    Events(ON_GNSS)

    Function("startGnss") { startGnss() }
    Function("stopGnss") { satellites?.stop() }
    OnStopObserving(ON_GNSS) { satellites?.stop() }
    OnDestroy { satellites?.stop() }

    /** ms since the phone was switched on, its sleep included; no change of the time touches it. */
    Function("elapsedRealtime") { SystemClock.elapsedRealtimeNanos() / 1e6 }

    Function("bootCount") { bootCount() }

    AsyncFunction("ntpSync") { host: String, count: Int, timeoutMs: Int, promise: Promise ->
      // A thread of its own: all modules share the one that this runs on.
      thread(name = "network time") {
        try {
          val time = askNetworkTime(host, count, timeoutMs, PhoneClock)
          promise.resolve(
            mapOf("offsetMs" to time.offsetMs, "roundTripMs" to time.roundTripMs, "at" to time.atMs.toDouble())
          )
        } catch (error: Exception) {
          promise.reject("ERR_NETWORK_TIME", error.message, error)
        }
      }
    }

    Function("restartApp") { appContext.reactContext?.let(::restart) ?: false }
  }

  /** How often the phone was switched on, or null when the system doesn't tell. */
  private fun bootCount(): Int? {
    val resolver = appContext.reactContext?.contentResolver ?: return null
    return Settings.Global.getInt(resolver, Settings.Global.BOOT_COUNT, 0).takeIf { it > 0 }
  }

  private fun startGnss(): Boolean {
    val context = appContext.reactContext ?: return false
    val listener = satellites ?: SatelliteListener(context) { sendEvent(ON_GNSS, it) }.also { satellites = it }
    return listener.start()
  }
}

/** Has the system open the app anew, then ends this process: the system starts a fresh one for it. */
private fun restart(context: Context): Boolean {
  val start = context.packageManager.getLaunchIntentForPackage(context.packageName)?.component ?: return false
  try {
    context.startActivity(Intent.makeRestartActivityTask(start).setPackage(context.packageName))
  } catch (error: RuntimeException) {
    return false
  }
  Process.killProcess(Process.myPid())
  return true
}
