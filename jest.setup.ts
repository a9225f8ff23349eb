import { jest } from '@jest/globals';

// A cold run transforms lazily loaded screens within the test.
jest.setTimeout(30_000);
jest.mock('react-native-safe-area-context', () => require('react-native-safe-area-context/jest/mock').default);
