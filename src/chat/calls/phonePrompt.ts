import { runNetworkAction } from '@/core/network/networkAction';
import { showAlert } from '@/platform/alert';
import { appState } from '@/platform/appState';
import { openUrl } from '@/platform/links';
import { isCallActionRunning, runCallAction } from './callAction';
import { explainCallFailure } from './callFailure';
import { voiceCallService } from './voiceCallService';
import { currentCall } from './voiceCallStore';

let openPrompt: object | null = null;

export const isPhonePromptOpen = (): boolean => openPrompt !== null;

/** Makes the buttons of an open prompt do nothing, because its session is over. */
export function forgetPhonePrompt(): void {
  openPrompt = null;
}

/** Offers the phone's own dialler, if rider and driver may contact each other. */
export async function promptPhoneCall(rideId: string, phone: string, signal: AbortSignal): Promise<void> {
  if (!(await mayDial(rideId, signal))) return;

  const prompt = {};
  openPrompt = prompt;
  const close = () => {
    const wasOpen = openPrompt === prompt;
    if (wasOpen) openPrompt = null;
    return wasOpen;
  };
  const buttons = [
    { text: 'Huỷ', style: 'cancel' as const, onPress: close },
    { text: 'Gọi số điện thoại', onPress: () => void (close() && dial(rideId, phone)) },
  ];
  showAlert('', `Gọi bằng số điện thoại\n${phone}`, { buttons, cancelable: true, onDismiss: close });
}

async function dial(rideId: string, phone: string): Promise<void> {
  if (currentCall() || isCallActionRunning()) return;
  await runCallAction(null, async (signal) => {
    try {
      if (await mayDial(rideId, signal)) await openUrl(`tel:${phone}`);
    } catch (error) {
      if (!signal.aborted) explainCallFailure('Không gọi được', error, 'Thử lại sau.');
    }
  });
}

/** Fails if contact is refused. False if a call has begun or the app has been left in the meantime. */
async function mayDial(rideId: string, signal: AbortSignal): Promise<boolean> {
  await runNetworkAction(signal, () => voiceCallService.checkContactAccess(rideId, signal));
  return !currentCall() && appState() === 'active';
}
