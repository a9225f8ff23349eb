// Takes the place of what `parts.cjs` leaves out of a build. Whoever calls it after all hears of it.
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
