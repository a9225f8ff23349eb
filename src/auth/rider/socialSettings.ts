/** Whether riders can sign in with Google or Facebook. */
export const SHOW_RIDER_SOCIAL_LOGIN_BUTTONS: boolean = false;

const OAUTH_RETURN = /^kivra(-driver)?(-staging|-local)?:\/\/oauth(?=[/?#]|$)/i;

/** Whether a link that opens the app is the answer of a social sign-in. */
export const isOAuthReturnUrl = (url: string): boolean => OAUTH_RETURN.test(url);
