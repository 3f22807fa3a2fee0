package com.ranvik.device.receiver

import android.annotation.SuppressLint
import android.bluetooth.BluetoothAdapter
import android.bluetooth.BluetoothDevice
import android.bluetooth.BluetoothManager
import android.content.Context
import java.util.UUID

/** The serial port profile, which receivers speak. */
private val SERIAL_PORT: UUID = UUID.fromString("00001101-0000-1000-8000-00805F9B34FB")

internal fun bluetoothOf(context: Context): BluetoothAdapter? =
  (context.getSystemService(Context.BLUETOOTH_SERVICE) as? BluetoothManager)?.adapter

/** The paired devices that have a serial port, or don't say what they have. */
@SuppressLint("MissingPermission") // Asked for by whoever starts a session.
internal fun pairedSerialDevices(bluetooth: BluetoothAdapter): List<SerialDevice> {
  if (!bluetooth.isEnabled) throw IllegalStateException(BLUETOOTH_OFF)
  return bluetooth.bondedDevices.orEmpty()
    .filter { device -> device.uuids?.any { it.uuid == SERIAL_PORT } ?: true }
    .map(::BluetoothSerialDevice)
}

internal const val BLUETOOTH_OFF = "手机的蓝牙关着。请打开蓝牙后再试。"

@SuppressLint("MissingPermission")
private class BluetoothSerialDevice(private val device: BluetoothDevice) : SerialDevice {
  override val id: String = device.address
  override val name: String = device.name ?: device.address

  override fun line() = object : SerialLine {
    private val socket = device.createRfcommSocketToServiceRecord(SERIAL_PORT)

    override fun open() = socket.run {
      connect()
      inputStream
    }

    override fun close() = socket.close()
  }
}
