// Replaces the modules that `parts.cjs` leaves out of a build. Calling one of their functions throws and says why.
module.exports = new Proxy(
  {},
  {
    get: (_, name) =>
      name === '__esModule' ||
      function leftOut() {
        throw new Error(`scripts/metro/parts.cjs leaves ${String(name)} out of this build.`);
      },
  },
);
