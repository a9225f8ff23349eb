package com.kivra.calls

import android.content.Intent
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition

class CallServiceModule : Module() {
  override fun definition() = ModuleDefinition {
    Name("CallService")
    Function("start") { start() }
  }

  /** An ordinary service at first: Android ends an app that promises a foreground service and is then refused it. */
  private fun start() {
    val context = appContext.reactContext ?: return
    try {
      context.startService(Intent(context, CallService::class.java))
    } catch (_: IllegalStateException) {
      // The app has just left the screen.
    }
  }
}
