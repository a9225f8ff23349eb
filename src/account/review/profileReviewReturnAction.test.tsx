/*
 * Checks which pages remain after a review editor closes. Each row builds a stack from short page
 * names, passes the returned action to a real stack router and compares names and params, without
 * rendering a screen.
 */
import { expect, test } from '@jest/globals';
import { StackRouter } from '@react-navigation/native';
import { profileReviewReturnAction, type ReviewEditorMode } from './profileReviewReturnAction';

const REVIEW = { section: 'private', detail: 'verification' };
/**
 * Three entries share the route `DriverAccountSection` and differ only in params: `review` is the
 * overview, `vehicle` counts as an editor, and `contact` is neither.
 */
const PAGES: Record<string, { name: string; params?: object }> = {
  tabs: { name: 'RiderTabs' },
  settings: { name: 'RiderSettings' },
  overview: { name: 'RiderRegistration' },
  documents: { name: 'RiderDocumentsUpdate', params: { group: 'bank' } },
  home: { name: 'DriverDashboard' },
  review: { name: 'DriverAccountSection', params: REVIEW },
  vehicle: { name: 'DriverAccountSection', params: { ...REVIEW, registrationSection: 'vehicle' } },
  contact: { name: 'DriverAccountSection', params: { section: 'private', detail: 'account' } },
  edit: { name: 'DriverProfileEdit', params: { fieldKey: 'bankName' } },
};

// In "home vehicle edit" both upper pages are editors, so the overview takes their place above
// `home`. A lone "edit" has no page below to go back to, so the overview becomes the whole stack.
test.each<[ReviewEditorMode, string, string]>([
  ['rider-documents', 'tabs documents', 'tabs overview'], // opened by a notification
  ['rider-documents', 'tabs settings overview documents', 'tabs settings overview'],
  ['rider-documents', 'tabs overview settings documents', 'tabs overview'],
  ['driver-documents', 'home review vehicle edit', 'home review'],
  ['driver-documents', 'home vehicle edit', 'home review'],
  ['driver-documents', 'home contact edit', 'home contact review'],
  ['driver-editor', 'home contact edit', 'home contact'],
  ['driver-editor', 'home vehicle edit', 'home review'],
  ['driver-editor', 'edit', 'review'],
])('%s: the pages "%s" become "%s"', (mode, before, after) => {
  const stack = before.split(' ').map((page) => ({ ...PAGES[page], key: page }));
  const routeNames = [...new Set(Object.values(PAGES).map(({ name }) => name))];
  const options = { routeNames, routeParamList: {}, routeGetIdList: {} };
  const router = StackRouter({});
  const state = router.getRehydratedState({ routes: stack, index: stack.length - 1 }, options);
  const next = router.getStateForAction(state, profileReviewReturnAction(state, mode), options);

  const expected = after.split(' ').map((page) => PAGES[page]);
  expect(next?.routes.map(({ name, params }) => ({ name, params }))).toEqual(expected);
  // A missing index falls back to the length, which is one too many and fails the test.
  expect(next?.index ?? next?.routes.length).toBe(expected.length - 1);
});
