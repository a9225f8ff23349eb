// Checks the native project that `expo prebuild` has written for the app of APP_VARIANT: permissions, plugins, modules.
import { deepStrictEqual, match, ok } from 'node:assert/strict';
import { execFileSync } from 'node:child_process';
import { existsSync, globSync, readFileSync } from 'node:fs';

const isDriver = process.env.APP_VARIANT === 'driver';
const source = 'android/app/src/main';
const manifest = readFileSync(`${source}/AndroidManifest.xml`, 'utf8');
const application = readFileSync(globSync(`${source}/java/**/MainApplication.kt`)[0] ?? '', 'utf8');
const activity = readFileSync(globSync(`${source}/java/**/MainActivity.kt`)[0] ?? '', 'utf8');
const theme = readFileSync(`${source}/res/values/styles.xml`, 'utf8');
const linked = execFileSync('expo-modules-autolinking', ['resolve', '--platform', 'android', '--json'], {
  encoding: 'utf8',
});

const asked: string[] = [];
const blocked: string[] = [];
for (const [, name = '', rest = ''] of manifest.matchAll(
  /<uses-permission android:name="android\.permission\.(\w+)"(.*?)\/>/g,
)) {
  (rest.includes('tools:node="remove"') ? blocked : asked).push(name);
}

deepStrictEqual(
  asked.sort(),
  [
    // The rider's position is never read in the background.
    ...(isDriver ? ['ACCESS_BACKGROUND_LOCATION', 'FOREGROUND_SERVICE_LOCATION'] : []),
    'ACCESS_COARSE_LOCATION',
    'ACCESS_FINE_LOCATION',
    'ACCESS_NETWORK_STATE',
    'ACCESS_WIFI_STATE',
    'CAMERA',
    'FOREGROUND_SERVICE',
    'FOREGROUND_SERVICE_MICROPHONE',
    'INTERNET',
    'MODIFY_AUDIO_SETTINGS',
    'POST_NOTIFICATIONS',
    'RECEIVE_BOOT_COMPLETED',
    'RECORD_AUDIO',
    'VIBRATE',
    'WAKE_LOCK',
    'WRITE_EXTERNAL_STORAGE',
  ].sort(),
);
deepStrictEqual(blocked.sort(), ['FOREGROUND_SERVICE_MEDIA_PLAYBACK', 'READ_EXTERNAL_STORAGE', 'SYSTEM_ALERT_WINDOW']);
match(manifest, /<application .*android:supportsRtl="false".* tools:replace="android:supportsRtl"/);
ok(manifest.includes('<action android:name="android.settings.LOCATION_SOURCE_SETTINGS"/>'));
match(application, /LiveKitReactNative\.setup\(this\).*\n\s*loadReactNative\(this\)/s);
match(application, /isOneShot\(\) = true.*\n\s*loadReactNative\(this\)/s);
match(activity, /savedInstanceState != null .*setIntent\(.*super\.onCreate\(/s);
ok(existsSync(`${source}/assets/fonts/AppIcons.ttf`), 'Icons would come after the first frame.');
match(theme, /name="AppTheme" parent="Theme\.AppCompat\.Light/);
ok(linked.includes('com.kivra.calls.CallServiceModule'), 'Calls would fall silent behind other apps.');
ok(linked.includes('com.kivra.speech.SpeechModule'), 'The guidance would have no voice.');
console.log(`The native project of the ${isDriver ? 'driver' : 'rider'} app is as it should be.`);
