import * as SplashScreen from 'expo-splash-screen';

/** Must be called while the entry module loads, before anything is drawn. */
export async function holdSplash(): Promise<void> {
  await SplashScreen.preventAutoHideAsync().catch(() => false);
}

export async function hideSplash(): Promise<void> {
  await SplashScreen.hideAsync().catch(() => undefined);
}
