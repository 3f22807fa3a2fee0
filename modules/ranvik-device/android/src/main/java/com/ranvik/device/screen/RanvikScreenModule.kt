package com.ranvik.device.screen

import android.content.Context
import android.hardware.display.DisplayManager
import android.view.Display
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition

/** How the picture is turned on the phone. Its face is src/platform/sensors/screenRotation.ts. */
class RanvikScreenModule : Module() {
  override fun definition() = ModuleDefinition {
    Name("RanvikScreen")

    /** Degrees from the phone's own upper edge to the picture's, clockwise: 0, 90, 180 or 270. */
    Function("rotation") {
      val displays = appContext.reactContext?.getSystemService(Context.DISPLAY_SERVICE) as? DisplayManager
      // Surface.ROTATION_90 is 1, and so on.
      (displays?.getDisplay(Display.DEFAULT_DISPLAY)?.rotation ?: 0) * 90
    }
  }
}
