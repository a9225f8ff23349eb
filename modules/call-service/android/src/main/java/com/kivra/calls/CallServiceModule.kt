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

  /**
   * Starts an ordinary service, which then makes itself a foreground service. If the app asked for a foreground service
   * at once and Android then refused it, Android would end the app.
   */
  private fun start() {
    val context = appContext.reactContext ?: return
    try {
      context.startService(Intent(context, CallService::class.java))
    } catch (_: IllegalStateException) {
      // Android refuses this if the app has just left the screen.
    }
  }

  /** Up to Android 11, a change of the audio mode would also switch the loudspeaker of another app's call. */
  private fun mayChangeAudioMode(): Boolean {
    if (Build.VERSION.SDK_INT >= Build.VERSION_CODES.S) return true
    val audio = appContext.reactContext?.getSystemService(AudioManager::class.java)
    return audio == null || audio.mode == AudioManager.MODE_NORMAL
  }
}
