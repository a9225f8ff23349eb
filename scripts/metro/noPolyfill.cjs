// The media client for phones brings polyfills of what Expo and the engine have, and calls these two.
module.exports = { setupURLPolyfill() {}, shim() {} };
