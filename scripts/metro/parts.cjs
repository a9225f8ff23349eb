// Calls have sound only, so the parts of the media client that they never use are left out of the build. Without this
// file, the code that a phone loads would be a quarter larger. Parts that an update adds are included.
const path = require('node:path');

/** By the file that imports them. */
const UNUSED_PARTS = {
  'livekit-client/dist/core/core.mjs': /e2ee|connectionHelper|extension|token-source/,
  '@livekit/react-native/src/index.tsx': /hooks|components|e2ee|useParticipant|useRoom|Legacy/,
};
const NO_POLYFILL = path.join(__dirname, 'noPolyfill.cjs');

/** Packages that are replaced by another module. */
const INSTEAD = {
  'livekit-client': 'livekit-client/core', // the same client, but in single modules that can be left out
  'react-native-url-polyfill': NO_POLYFILL,
  'web-streams-polyfill': NO_POLYFILL,
  'promise.allsettled': NO_POLYFILL,
  'array.prototype.at': NO_POLYFILL,
};

const LEFT_OUT = path.join(__dirname, 'leftOut.cjs');

/** Whether the module `name` that `importer` imports is left out. */
function isLeftOut(name, importer) {
  const index = importer.replaceAll(path.sep, '/').split('/node_modules/').at(-1);
  return UNUSED_PARTS[index]?.test(name) ?? false;
}

module.exports = { INSTEAD, LEFT_OUT, isLeftOut };
