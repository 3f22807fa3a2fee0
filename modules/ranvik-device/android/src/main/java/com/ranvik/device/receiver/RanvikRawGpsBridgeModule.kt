package com.ranvik.device.receiver

import android.content.Context
import android.os.Build
import expo.modules.interfaces.permissions.PermissionsStatus
import expo.modules.kotlin.Promise
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition
import java.util.concurrent.atomic.AtomicBoolean

private const val ON_POINT = "RanvikRawDirectPoint"

private const val PERMISSION = "android.permission.BLUETOOTH_CONNECT"
private const val ASKED_SINCE_API = 31

private const val NO_BLUETOOTH = "这台手机没有蓝牙，接不了外置接收机。"
private const val REFUSED = "没有“附近的设备”权限，连不上蓝牙接收机。可以在系统设置里打开。"
private const val STOPPED = "已经停止连接接收机。"

/** An outside receiver that is paired by Bluetooth and speaks NMEA 0183. Its face is src/platform/sensors/rawGps.ts. */
class RanvikRawGpsBridgeModule : Module() {
  private var session: ReceiverSession? = null
  private var refuse: (reason: String) -> Unit = {}
  /** Counts starts and stops: the user may answer for the permission when that start is over. */
  private var turn = 0

  override fun definition() = ModuleDefinition {
    Name("RanvikRawGpsBridge")
    Events(ON_POINT)

    /**
     * Resolves when a receiver speaks, so that a recording can stay with its source until then. Where one was connected
     * before it resolves at once: it will be there again, and a drive goes on after a restart of the app.
     */
    AsyncFunction("start") { promise: Promise ->
      val own = takeTurn()
      val permissions = appContext.permissions
      if (Build.VERSION.SDK_INT < ASKED_SINCE_API || permissions == null || permissions.hasGrantedPermissions(PERMISSION)) {
        connect(own, promise)
      } else {
        permissions.askForPermissions({ answers ->
          if (answers[PERMISSION]?.status == PermissionsStatus.GRANTED) connect(own, promise) else promise.refuse(REFUSED)
        }, PERMISSION)
      }
    }

    AsyncFunction("stop") { stop() }
    OnDestroy { stop() }

    /** Null while nothing was started. */
    AsyncFunction("getStatus") {
      session?.status?.let { status ->
        mapOf("state" to status.state, "started" to (status.state != "stopped"), "lastError" to status.lastError) +
          (status.receiver?.let { mapOf("providerHint" to it) } ?: emptyMap())
      }
    }
  }

  @Synchronized
  private fun takeTurn(): Int = ++turn

  @Synchronized
  private fun stop() {
    turn += 1
    disconnect()
  }

  @Synchronized
  private fun connect(own: Int, promise: Promise) {
    if (own != turn) return promise.refuse(STOPPED)
    disconnect()
    try {
      begin(promise)
    } catch (error: RuntimeException) {
      // Bluetooth is off, or the phone's own side of it has failed.
      promise.refuse(error.message ?: NO_BLUETOOTH)
    }
  }

  private fun begin(promise: Promise) {
    val context = appContext.reactContext
    val bluetooth = context?.let(::bluetoothOf) ?: return promise.refuse(NO_BLUETOOTH)
    val paired = pairedSerialDevices(bluetooth)
    val memory = context.getSharedPreferences("ranvik-receiver", Context.MODE_PRIVATE)
    val known = memory.getString("last", null).takeIf { last -> paired.any { it.id == last } }
    val settled = AtomicBoolean(false)
    refuse = { reason -> if (!settled.getAndSet(true)) promise.refuse(reason) }
    val accept = { if (!settled.getAndSet(true)) promise.resolve(null) }
    session = ReceiverSession(
      devices = { pairedSerialDevices(bluetooth) },
      known = known,
      phoneTimeMs = System::currentTimeMillis,
      onReceiver = { device ->
        memory.edit().putString("last", device.id).apply()
        accept()
      },
      onPoint = { sendEvent(ON_POINT, it.toRecord()) },
      onNoneFound = { reason -> giveUp(settled, reason) },
    ).also { it.start() }
    if (known != null) accept()
  }

  /** Nobody answers a start that still waits. Later on the session goes on trying. */
  @Synchronized
  private fun giveUp(settled: AtomicBoolean, reason: String) {
    if (settled.get()) return
    refuse(reason)
    disconnect()
  }

  @Synchronized
  private fun disconnect() {
    session?.close()
    session = null
    refuse(STOPPED)
    refuse = {}
  }
}

private fun Promise.refuse(reason: String) = reject("ERR_RECEIVER", reason, null)

/** The app's `SourcePoint`: what the receiver doesn't know is left out. */
private fun ReceiverPoint.toRecord(): Map<String, Any?> = mapOf(
  "device_time" to timeMs.toDouble(),
  "lat" to lat,
  "lng" to lng,
  "provider" to "gps",
  "source" to "nmea_direct",
  "speed" to speedMps,
  "bearing" to bearingDeg,
  "accuracy" to accuracyM,
).filterValues { it != null }
