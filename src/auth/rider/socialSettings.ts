/** Whether riders can sign in with Google or Facebook. */
export const SHOW_RIDER_SOCIAL_LOGIN_BUTTONS: boolean = false;
