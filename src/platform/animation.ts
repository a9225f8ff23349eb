/** For `useNativeDriver`: browsers have none. */
export const nativeDriver: boolean = true;
