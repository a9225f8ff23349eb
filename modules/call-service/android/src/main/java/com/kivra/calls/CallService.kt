package com.kivra.calls

import android.app.Notification
import android.app.PendingIntent
import android.content.Intent
import android.content.pm.ServiceInfo
import androidx.core.app.NotificationChannelCompat
import androidx.core.app.NotificationCompat
import androidx.core.app.NotificationManagerCompat
import androidx.core.app.ServiceCompat
import com.facebook.react.HeadlessJsTaskService
import com.facebook.react.bridge.Arguments
import com.facebook.react.jstasks.HeadlessJsTaskConfig

private const val CHANNEL = "running-call"
private const val NOTIFICATION_ID = 7401

/**
 * Keeps a call going while another app is in front. Without this service, Android would silence the microphone, and
 * React Native would stop all timers. The service runs as long as the app's task "RunningCall".
 */
class CallService : HeadlessJsTaskService() {
  override fun onStartCommand(intent: Intent?, flags: Int, startId: Int): Int {
    try {
      ServiceCompat.startForeground(this, NOTIFICATION_ID, notification(), ServiceInfo.FOREGROUND_SERVICE_TYPE_MICROPHONE)
      super.onStartCommand(intent, flags, startId)
    } catch (_: RuntimeException) {
      // Android refuses this if the app has just left the screen or, since Android 14, may not use the microphone yet.
      stopSelf(startId)
    }
    return START_NOT_STICKY // if the app ends, so does the call
  }

  override fun getTaskConfig(intent: Intent?) = HeadlessJsTaskConfig("RunningCall", Arguments.createMap(), 0, true)

  private fun notification(): Notification {
    val channel = NotificationChannelCompat.Builder(CHANNEL, NotificationManagerCompat.IMPORTANCE_LOW)
    NotificationManagerCompat.from(this).createNotificationChannel(channel.setName("Cuộc gọi đang diễn ra").build())
    val openApp = packageManager.getLaunchIntentForPackage(packageName)?.let {
      PendingIntent.getActivity(this, 0, it, PendingIntent.FLAG_IMMUTABLE)
    }
    return NotificationCompat.Builder(this, CHANNEL)
      .setSmallIcon(android.R.drawable.stat_sys_phone_call)
      .setContentTitle("Cuộc gọi đang diễn ra")
      .setContentText("Chạm để quay lại cuộc gọi")
      .setContentIntent(openApp)
      .setCategory(NotificationCompat.CATEGORY_CALL)
      .setOngoing(true)
      .setSilent(true)
      .build()
  }
}
