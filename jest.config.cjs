process.env.TZ = 'Asia/Ho_Chi_Minh';

const phone = require('jest-expo/android/jest-preset');

const fakes = ['fake.ts', 'fake.tsx']; // storage.fake.ts replaces storage.ts
const [babelJest, options] = phone.transform['\\.[jt]sx?$'];
const transformIgnorePatterns = ['/node_modules/(?!@noble/|expo/virtual/)']; // compiles these: they are ES modules
const transform = {
  ...phone.transform,
  // Jest runs CommonJS: `import()` becomes `require`.
  '\\.[jt]sx?$': [babelJest, { ...options, plugins: ['@babel/plugin-transform-dynamic-import'] }],
};

module.exports = {
  // Long, because a first run compiles what a test imports. Jest ignores this setting within a project.
  testTimeout: 30_000,
  projects: [
    {
      displayName: 'rules',
      testMatch: ['<rootDir>/{src,service,scripts}/**/*.test.ts'],
      testEnvironment: 'node',
      sandboxInjectedGlobals: ['Math'], // Jest is slow to find globals, and calculating routes uses `Math` most
      transform,
      transformIgnorePatterns,
      moduleNameMapper: { '^@/(.*)$': '<rootDir>/src/$1' },
      moduleFileExtensions: [...fakes, 'ts', 'tsx', 'js', 'json'],
    },
    {
      displayName: 'screens',
      preset: 'jest-expo/android',
      transformIgnorePatterns: phone.transformIgnorePatterns.map((pattern) => pattern.replace('(?!(', '(?!(@noble|')),
      testMatch: ['<rootDir>/src/**/*.test.tsx'],
      transform,
      moduleFileExtensions: [...fakes, ...phone.moduleFileExtensions],
      setupFilesAfterEnv: ['<rootDir>/jest.setup.ts'],
    },
  ],
};
