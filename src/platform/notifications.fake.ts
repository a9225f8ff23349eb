export * from './notifications.web';

export async function pushToken(projectId: string): Promise<string> {
  if (!projectId) throw new Error('This build has no push project.');
  return `token of ${projectId}`;
}
