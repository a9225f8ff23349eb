// Takes the place of what `parts.cjs` leaves out of a build. A call of it fails with the reason.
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
