package com.ranvik.device.appinfo

import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition

/** Where this installation came from. Its face is src/platform/appInfo.ts. */
class RanvikAppInfoModule : Module() {
  override fun definition() = ModuleDefinition {
    Name("RanvikAppInfo")

    /** The package id of the app that installed this one; null when the system doesn't know. */
    Function("installSource") {
      @Suppress("DEPRECATION") // Its successor is missing on older phones.
      appContext.reactContext?.run { packageManager.getInstallerPackageName(packageName) }
    }

    Function("packageName") { appContext.reactContext?.packageName }
  }
}
