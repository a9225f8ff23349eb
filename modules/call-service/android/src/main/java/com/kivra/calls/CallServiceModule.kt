package com.kivra.calls

import android.content.Intent
import android.media.AudioManager
import android.os.Build
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition

class CallServiceModule : Module() {
  override fun definition() = ModuleDefinition {
    Name("CallService")
    Function("start") { start() }
    Function("mayChangeAudioMode") { mayChangeAudioMode() }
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

  /** Up to Android 11, the loudspeaker that a change switches on is also that of another app's call. */
  private fun mayChangeAudioMode(): Boolean {
    if (Build.VERSION.SDK_INT >= Build.VERSION_CODES.S) return true
    val audio = appContext.reactContext?.getSystemService(AudioManager::class.java)
    return audio == null || audio.mode == AudioManager.MODE_NORMAL
  }
}
