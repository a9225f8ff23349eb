import { CommonActions, type NavigationState, type PartialState, type Route } from '@react-navigation/native';

/**
 * The editor that closes: of the rider's documents, of the driver's documents, or a driver's editor that any other page
 * opened.
 */
export type ReviewEditorMode = 'rider-documents' | 'driver-documents' | 'driver-editor';

type StackState = Pick<NavigationState, 'index' | 'routes'>;
type StackRoute = Pick<Route<string, object | undefined>, 'name' | 'params'>;

const RIDER_EDITORS = ['RiderDocumentsUpdate', 'RiderIdentityProfile', 'RiderTaxProfile', 'RiderBankProfile'];

/** The navigation action that closes a review editor and shows its overview, whichever way the user came. */
export function profileReviewReturnAction({ index, routes }: StackState, mode: ReviewEditorMode) {
  const stack = routes.slice(0, index + 1) as StackRoute[];
  const below = stack.at(-2);
  if (mode === 'driver-editor' && below && !isDriverReview(below)) return CommonActions.goBack();

  const isRider = mode === 'rider-documents';
  const isOverview = isRider ? ({ name }: StackRoute) => name === 'RiderRegistration' : isDriverOverview;
  const isEditor = isRider
    ? ({ name }: StackRoute) => RIDER_EDITORS.includes(name)
    : (route: StackRoute) => route.name === 'DriverProfileEdit' || isDriverReview(route);

  const overviewAt = stack.findLastIndex(isOverview);
  if (overviewAt >= 0) return resetTo(stack.slice(0, overviewAt + 1));

  let editorsBegin = index;
  while (editorsBegin > 0 && isEditor(stack[editorsBegin - 1])) editorsBegin -= 1;
  return resetTo([...stack.slice(0, editorsBegin), isRider ? RIDER_OVERVIEW : DRIVER_OVERVIEW]);
}

const RIDER_OVERVIEW: StackRoute = { name: 'RiderRegistration' };
const DRIVER_OVERVIEW: StackRoute = {
  name: 'DriverAccountSection',
  params: { section: 'private', detail: 'verification' },
};

interface DriverPageParams {
  section?: string;
  detail?: string;
  registrationSection?: string;
  reviewGroup?: string;
}

function isDriverReview({ name, params }: StackRoute): boolean {
  const { section, detail }: DriverPageParams = params ?? {};
  return name === 'DriverAccountSection' && section === 'private' && detail === 'verification';
}

function isDriverOverview(route: StackRoute): boolean {
  const { registrationSection, reviewGroup }: DriverPageParams = route.params ?? {};
  return isDriverReview(route) && !registrationSection && !reviewGroup;
}

/** Routes that stay keep their keys, so that their screens keep their state. */
const resetTo = (routes: StackRoute[]) =>
  CommonActions.reset({ index: routes.length - 1, routes } as PartialState<NavigationState>);
