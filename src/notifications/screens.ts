// Only navigators load this file, when one of these screens is opened.
export { NotificationDetailsScreen } from './inbox/NotificationDetailsScreen';
export { NotificationInboxScreen } from './inbox/NotificationInboxScreen';
export { NewsDetailsScreen } from './news/NewsDetailsScreen';
export { NewsScreen } from './news/NewsScreen';
