// Replaces polyfills of the media client, because Expo and the engine have these functions. It calls these two.
module.exports = { setupURLPolyfill() {}, shim() {} };
