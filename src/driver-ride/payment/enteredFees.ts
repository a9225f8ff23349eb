import { storage } from '@/platform/storage';
import type { Ride } from '@/rides/record/ride';

const KEY = '@kivra/driver_entered_fees_v1';

type Amounts = Readonly<Record<string, string>>;

/** The fees typed for one ride. Once the ride gets another final total, they are ignored. */
interface EnteredFees {
  /** Identifies the ride and its final total. Not an amount. */
  total: string;
  amounts: Amounts;
}

let entered: EnteredFees | null = null;

const totalOf = ({ id, paymentSummaryReadyAt }: Ride) => `${id} ${paymentSummaryReadyAt ?? ''}`;

/** The fees that the driver has typed for this ride and not made final yet, also before a restart of the app. */
export async function readEnteredFees(ride: Ride): Promise<Amounts> {
  entered ??= await readStored();
  return entered?.total === totalOf(ride) ? entered.amounts : {};
}

export function keepEnteredFees(ride: Ride, amounts: Amounts): void {
  entered = { total: totalOf(ride), amounts };
  storage.set(KEY, JSON.stringify(entered)).catch(() => {}); // it is still in memory
}

/** The typed fees have become part of the total. */
export function forgetEnteredFees(): void {
  entered = null;
  storage.remove(KEY).catch(() => {}); // if this fails, they match no total and are ignored
}

async function readStored(): Promise<EnteredFees | null> {
  try {
    const stored = JSON.parse((await storage.get(KEY)) ?? 'null');
    const amounts = Object.entries(stored.amounts).filter(([, amount]) => /^[0-9]{0,15}$/.test(String(amount)));
    return { total: String(stored.total), amounts: Object.fromEntries(amounts) as Amounts };
  } catch {
    return null;
  }
}
