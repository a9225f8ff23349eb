package com.kivra.speech

import android.speech.tts.TextToSpeech
import expo.modules.kotlin.Promise
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition
import java.util.Locale

/** The phone's voice. It uses the application's context, because Android can restart the activity during guidance. */
class SpeechModule : Module() {
  private var engine: TextToSpeech? = null

  override fun definition() = ModuleDefinition {
    Name("Speech")
    AsyncFunction("prepare") { promise: Promise -> prepare(promise) }
    AsyncFunction("speak") { text: String -> speak(text) }
    AsyncFunction<Unit>("stop") { engine?.stop() }
    OnDestroy { engine?.shutdown() }
  }

  /** Resolves to whether the phone has a voice. */
  private fun prepare(promise: Promise) {
    engine?.shutdown()
    engine = TextToSpeech(appContext.applicationContext) { status ->
      promise.resolve(status == TextToSpeech.SUCCESS)
    }
  }

  /** Returns false if the voice is not ready yet, or if Android has ended it. */
  private fun speak(text: String): Boolean {
    val voice = engine ?: return false
    voice.setLanguage(Locale.forLanguageTag("vi-VN")) // if Vietnamese is not installed, the phone's own language stays
    voice.setSpeechRate(0.95f)
    return voice.speak(text, TextToSpeech.QUEUE_FLUSH, null, "turn") == TextToSpeech.SUCCESS
  }
}
