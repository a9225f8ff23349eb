import { beforeReactNative } from './beforeReactNative.ts';

/** LiveKit has no plugin of its own; without this set-up every call fails. */
export default beforeReactNative('livekit', '    com.livekit.reactnative.LiveKitReactNative.setup(this)');
