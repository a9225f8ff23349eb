export async function holdSplash(): Promise<void> {}
export async function hideSplash(): Promise<void> {}
