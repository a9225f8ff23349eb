// Calls have sound only. What they never use of the media client is left out: without this file, the code that a phone
// loads would be a quarter larger. New parts that an update brings are included.
const path = require('node:path');

/** By the file that asks for them. */
const UNUSED_PARTS = {
  'livekit-client/dist/core/core.mjs': /e2ee|connectionHelper|extension|token-source/,
  '@livekit/react-native/src/index.tsx': /hooks|components|e2ee|useParticipant|useRoom|Legacy/,
};
const NO_POLYFILL = path.join(__dirname, 'noPolyfill.cjs');

/** What takes the place of a package. */
const INSTEAD = {
  'livekit-client': 'livekit-client/core', // the same client, in modules that can be left out one by one
  'react-native-url-polyfill': NO_POLYFILL,
  'web-streams-polyfill': NO_POLYFILL,
  'promise.allsettled': NO_POLYFILL,
  'array.prototype.at': NO_POLYFILL,
};

const LEFT_OUT = path.join(__dirname, 'leftOut.cjs');

/** Whether a build does without the module that `importer` asks for by `name`. */
function isLeftOut(name, importer) {
  const index = importer.replaceAll(path.sep, '/').split('/node_modules/').at(-1);
  return UNUSED_PARTS[index]?.test(name) ?? false;
}

module.exports = { INSTEAD, LEFT_OUT, isLeftOut };
