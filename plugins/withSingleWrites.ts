import { beforeReactNative } from './beforeReactNative.ts';

/**
 * Android's HTTP client sends a request again by itself when a reused connection breaks before the answer, writes
 * included: a chat message or a withdrawal would then count twice.
 */
export default beforeReactNative(
  'single-writes',
  `    // One cache for all clients. With their own ones in the same folder, they would delete each other's files.
    val httpCache = okhttp3.Cache(java.io.File(cacheDir, "http-cache"), 10L * 1024 * 1024)
    // isOneShot forbids sending a request body twice. If the connection breaks, the app gets an error instead.
    com.facebook.react.modules.network.OkHttpClientProvider.setOkHttpClientFactory {
      com.facebook.react.modules.network.OkHttpClientProvider.createClientBuilder().cache(httpCache).addInterceptor { chain ->
        val request = chain.request()
        val body = request.body
        chain.proceed(if (body == null) request else request.newBuilder().method(request.method, object : okhttp3.RequestBody() {
          override fun contentType() = body.contentType()
          override fun contentLength() = body.contentLength()
          override fun writeTo(sink: okio.BufferedSink) = body.writeTo(sink)
          override fun isOneShot() = true
        }).build())
      }.build()
    }`,
);
