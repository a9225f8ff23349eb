import { describe, expect, jest, test } from '@jest/globals';

jest.mock('react-native', () => ({ Platform: { OS: 'android' } }));
jest.mock('react-native-safe-area-context', () => ({}));

import { responsiveLayout } from './responsiveLayout';

const insets = (top: number, right: number, bottom: number, left: number) => ({ top, right, bottom, left });

test.each([
  {
    frame: 'a phone with bars',
    layout: responsiveLayout(360, 800, insets(24, 0, 48, 0)),
    expected: { availableHeight: 728, gutter: 16, modalWidth: 328, modalMaxHeight: 696, drawerWidth: 360, mapLeft: 0 },
  },
  {
    frame: 'a tablet upright',
    layout: responsiveLayout(800, 1280),
    expected: { gutter: 24, sidePanel: false, panelWidth: 320, contentWidth: 800, formWidth: 640, drawerWidth: 380 },
  },
  {
    frame: 'the same tablet turned',
    layout: responsiveLayout(1280, 800),
    expected: {
      sidePanel: true,
      panelWidth: 420,
      panelLeft: 24,
      mapLeft: 468,
      contentWidth: 1040,
      modalMaxHeight: 752,
    },
  },
  {
    frame: 'insets larger than the frame',
    layout: responsiveLayout(100, 100, insets(80, 80, 80, 80)),
    expected: {
      availableWidth: 0,
      availableHeight: 0,
      modalWidth: 0,
      modalMaxHeight: 0,
      drawerWidth: 0,
      panelWidth: 320,
    },
  },
  {
    frame: 'no width limits',
    layout: responsiveLayout(1024, 768, insets(0, 0, 0, 20), true),
    expected: { sidePanel: false, contentWidth: 1004, formWidth: 1004, drawerWidth: 1024, modalWidth: 600 },
  },
])('$frame', ({ layout, expected }) => {
  expect(layout).toMatchObject(expected);
});

describe('thresholds', () => {
  test('margins widen at 600, low screens end at 500', () => {
    expect([599, 600].map((width) => responsiveLayout(width, 900).gutter)).toEqual([16, 24]);
    expect([499, 500].map((height) => responsiveLayout(360, height).compactHeight)).toEqual([true, false]);
  });

  test.each([
    [700, 900, false], // upright
    [700, 650, true],
    [900, 900, false], // a square is not landscape
    [1100, 1100, true],
  ])('%d by %d: side panel %s', (width, height, sidePanel) => {
    expect(responsiveLayout(width, height).sidePanel).toBe(sidePanel);
  });
});
