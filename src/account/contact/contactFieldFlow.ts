import { actionConnectionMessage, markActionConnectionFailure } from '@/core/network/actionFailures';
import { setForegroundTimeout } from '@/core/screen/setForegroundTimeout';
import type { PendingContactChange } from './contactChangeRules';
import type { ContactFieldAdapter, ContactReading, ContactValue } from './contactFieldAdapter';
import type { ContactFieldState, ContactPhase } from './contactFieldState';

/**
 * The change of one phone number or e-mail address. All pages that show or edit it share one flow. Its calls never
 * throw: `error` in the state says what failed.
 */
export interface ContactFieldFlow {
  getState(): ContactFieldState;
  /** Calls the listener after every change. Returns the function that unsubscribes. */
  subscribe(listener: () => void): () => void;
  /** After an applied change, lets the user begin the next one. */
  beginEditing(): void;
  updateDraft(text: string): void;
  /** Reads the state from the server. Pages call it every few seconds. */
  load(): Promise<void>;
  /**
   * Requests the change to `value`. An empty e-mail address removes a rider's present one. `proofUrl` is the photo for
   * a phone number.
   */
  request(value: string, proofUrl?: string): Promise<void>;
  verify(code: string): Promise<void>;
  /**
   * For "try again". If a request or code got no clear answer, finds out what became of it; otherwise reads the state
   * from the server.
   */
  retry(): Promise<void>;
  /** The user has read why the change was rejected. */
  dismiss(): Promise<void>;
}

interface RunningAction {
  /** A reload for a page. The page does not show that it runs, and a press interrupts it. */
  isSilent: boolean;
  done: Promise<void>;
  interrupt(): void;
}

/**
 * A code that was sent just before its request expired may still be accepted. So the flow goes on asking for its
 * outcome until this long after the end.
 */
const SETTLING_GRACE_MS = 300_000;
/**
 * An accepted code ends the present session within minutes. So if its answer was lost, the flow asks again after this
 * time, also when no page is open.
 */
const SETTLE_AGAIN_MS = 10_000;
/** The same deadline differs a little each time it is read, because it is counted from the moment of the answer. */
const SAME_DEADLINE_MS = 2_000;

const SENT: ContactPhase[] = ['pending', 'verifying', 'uncertain'];

/** `onChange` is called after the listeners. */
export function createContactFieldFlow(
  adapter: ContactFieldAdapter,
  onChange: () => void = () => {},
): ContactFieldFlow {
  const listeners = new Set<() => void>();
  let state: ContactFieldState = {
    phase: 'editing',
    current: '',
    draft: '',
    target: '',
    pending: null,
    busy: false,
    lockUntil: 0,
    error: null,
    loaded: false,
  };
  let running: RunningAction | null = null;
  let isRestored = false;
  let unsettledCode: string | null = null; // was sent, and its outcome is unknown. Never stored
  let conflictingRequestId = ''; // the request for an address that another account has; the server still lists it
  let hasToldUnsavedDraft = false;
  let stopAskingAgain = () => {};

  function change(changes: Partial<ContactFieldState>): void {
    const fields = Object.keys(changes) as (keyof ContactFieldState)[];
    if (!adapter.current() || fields.every((field) => Object.is(state[field], changes[field]))) return;
    state = { ...state, ...changes };
    for (const listener of [...listeners]) listener();
    onChange();
  }

  /**
   * Runs one action at a time. A press interrupts a reload, which has changed nothing yet, but is dropped while
   * anything else runs. A reading that comes while something runs waits for that instead.
   */
  function run(work: (interrupted: Promise<void>) => Promise<void>, kind: 'press' | 'reading'): Promise<void> {
    const before = running;
    if (before && (kind === 'reading' || !before.isSilent)) return before.done;
    if (!adapter.current()) return Promise.resolve();

    const isSilent = kind === 'reading' && state.loaded;
    let interrupt = () => {};
    const interrupted = new Promise<void>((resolve) => {
      interrupt = resolve;
    });
    before?.interrupt();
    // The first reading is repeated every few seconds. Its error is not cleared before, so that the user is told of it
    // only once.
    if (kind === 'press') change({ busy: true, error: null });
    else if (!isSilent) change({ busy: true });

    const act = async () => {
      await before?.done;
      let outcome: Partial<ContactFieldState> = {};
      try {
        if (adapter.current()) await work(interrupted);
      } catch (error) {
        // An unmarked connection failure has no text, so the user would not be told.
        if (kind === 'press' && !actionConnectionMessage(error)) markActionConnectionFailure(error);
        const lockUntil = adapter.now() + adapter.lockSeconds(error) * 1000;
        // The failure of a silent reading is not shown: the user does not wait for it, and the next one follows within
        // seconds.
        outcome = { ...(!isSilent && { error }), lockUntil: Math.max(state.lockUntil, lockUntil) };
        stopAskingAgain();
        if (state.phase === 'uncertain')
          stopAskingAgain = setForegroundTimeout(SETTLE_AGAIN_MS, () => void run(load, 'reading'));
      }
      if (running === action) running = null; // otherwise a press has interrupted this action
      change(isSilent ? outcome : { ...outcome, busy: false });
    };
    const action: RunningAction = { isSilent, interrupt, done: Promise.resolve() };
    running = action;
    action.done = act();
    return action.done;
  }
  const press = (work: () => Promise<void>) => run(work, 'press');

  const isLocked = () => state.lockUntil > adapter.now();

  const shownValue = ({ current, unverifiedEmail }: ContactValue) => unverifiedEmail || current;

  function journal(): Promise<void> {
    const { phase, current, target, draft, pending } = state;
    const isUntouched = phase === 'editing' && adapter.normalize(draft) === adapter.normalize(shownValue(state));
    return adapter.persist(phase === 'applied' || isUntouched ? null : { phase, current, target, draft, pending });
  }

  /** Stores the state. A failure of the storage is ignored. */
  function noteOutcome(): void {
    journal().catch(() => {});
  }

  async function restore(): Promise<void> {
    if (isRestored) return;
    const stored = await adapter.restore();
    isRestored = true;
    // The app was closed while it sent a code. Codes are not stored, so this one cannot be sent again: ask the server
    // for its outcome.
    if (stored) change({ ...stored, phase: stored.phase === 'verifying' ? 'uncertain' : stored.phase });
  }

  /** Takes over the open request that the server has. */
  function adopt(open: PendingContactChange): void {
    unsettledCode = null;
    const { pending: held } = state;
    const isKnown = held?.requestId === open.requestId;
    const isOpen = open.expiresAt > adapter.now();
    change({
      // Keeps the same object if nothing has changed, so that pages are not drawn again.
      pending: held && isUnchanged(held, open, adapter.now()) ? held : open,
      target: open.target,
      draft: isKnown ? state.draft : open.target,
      phase: open.status === 'REJECTED' ? 'rejected' : isOpen ? 'pending' : 'expired',
    });
  }

  function giveUp(): void {
    unsettledCode = null;
    change({ phase: 'expired', pending: null });
  }

  async function finish(): Promise<void> {
    if (!adapter.current()) return;
    await adapter.completed();
    unsettledCode = null;
    change({
      phase: 'applied',
      current: state.target,
      unverifiedEmail: undefined,
      pending: null,
      error: null,
    });
    noteOutcome(); // if this fails, the next start finds out that the change was made
  }

  async function load(interrupted?: Promise<void>): Promise<void> {
    await restore();
    const read = await (interrupted ? Promise.race([adapter.load(), interrupted]) : adapter.load());
    if (!read || !adapter.current()) return;
    take(read);

    const { phase, target, pending } = state;
    const isMade = target !== '' && adapter.normalize(read.current) === adapter.normalize(target);
    if (isMade && SENT.includes(phase) && (await adapter.recover(pending, target))) return finish();

    const open = read.pending?.requestId === conflictingRequestId ? null : read.pending;
    const isOver = (request: PendingContactChange) => adapter.now() > request.expiresAt + SETTLING_GRACE_MS;
    if (open) {
      const isUnsettled = phase === 'uncertain' && unsettledCode !== null && pending?.requestId === open.requestId;
      if (isUnsettled && open.status !== 'REJECTED' && !isOver(pending)) return;
      adopt(open);
    } else if (phase === 'uncertain') {
      if (await adapter.recover(pending, target)) return finish();
      if (!pending || isOver(pending)) giveUp();
    } else if (phase !== 'applied') {
      const isRejectedDraft = phase === 'rejected' && adapter.normalize(state.draft) === adapter.normalize(target);
      stopChanging(isRejectedDraft ? shownValue(read) : state.draft);
    }
    const wasFound = phase === 'uncertain' && state.phase === 'pending' && state.target === target;
    const isCodeOver = phase === 'pending' && state.phase !== phase;
    // The request was found, or its code has expired: the error is outdated.
    if (wasFound || isCodeOver) change({ error: null });
    await journal();
  }

  function take({ current, unverifiedEmail }: ContactReading): void {
    const isFirst = !state.loaded;
    change({
      loaded: true,
      current,
      unverifiedEmail,
      ...(isFirst && { error: null, draft: state.draft || shownValue({ current, unverifiedEmail }) }),
    });
  }

  const stopChanging = (draft: string) => change({ phase: 'editing', pending: null, target: '', draft });

  /** Requests the change. After a refusal the phase is what it was before; without a clear answer it is "uncertain". */
  async function ask(value: string, proofUrl: string): Promise<void> {
    const { phase, pending: earlier } = state;
    const target = adapter.normalize(value);
    let isStored = false;
    unsettledCode = null;
    change({ phase: 'uncertain', target, draft: value });
    try {
      await journal();
      isStored = true;
      const pending = await adapter.request(target, proofUrl);
      const isConfirmed =
        pending.requestId !== '' &&
        adapter.normalize(pending.target) === target &&
        ['PENDING', 'ACTIVE'].includes(pending.status) &&
        pending.expiresAt > adapter.now();
      if (!isConfirmed) throw new Error('Chưa xác nhận được yêu cầu xác minh.');
      change({ phase: 'pending', pending });
      await journal();
    } catch (error) {
      if (!isStored || !adapter.uncertain(error)) {
        change({ phase: phase === 'applied' ? 'editing' : phase, pending: earlier });
      }
      noteOutcome();
      throw error;
    }
  }

  /** Sends the code. A refused code can be corrected; without a clear answer the phase is "uncertain". */
  async function submit(code: string, pending: PendingContactChange): Promise<void> {
    let isApplied = false;
    try {
      await adapter.verify(pending, code, state.target);
      isApplied = true;
      await finish();
    } catch (error) {
      if (isApplied || adapter.uncertain(error)) change({ phase: 'uncertain' });
      else {
        unsettledCode = null;
        if (adapter.editAfterConflict(error)) {
          conflictingRequestId = pending.requestId;
          stopChanging(state.draft);
        } else change({ phase: 'pending' });
      }
      noteOutcome();
      throw error;
    }
  }

  return {
    getState: () => state,

    subscribe(listener) {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },

    beginEditing() {
      if (state.phase === 'applied') stopChanging(state.current);
    },

    updateDraft(draft) {
      if (state.busy) return;
      change({ draft, error: null });
      journal().then(
        () => {
          hasToldUnsavedDraft = false;
        },
        (error) => {
          if (!hasToldUnsavedDraft) change({ error }); // once, not for every letter
          hasToldUnsavedDraft = true;
        },
      );
    },

    load: () => run(load, 'reading'),

    request: (value, proofUrl = '') =>
      press(async () => {
        const { phase, current, pending: earlier } = state;
        const target = adapter.normalize(value);
        const isInReview = phase === 'pending' && earlier?.isInReview; // then the user may still request another number
        if ((SENT.includes(phase) && !isInReview) || isLocked()) return;
        const rejected = phase === 'rejected' ? earlier : null;

        if (!target && adapter.clear && shownValue(state)) {
          await adapter.clear(rejected);
          change({ target: '', draft: '' });
          return finish();
        }
        const isAsBefore =
          earlier &&
          phase !== 'expired' &&
          adapter.normalize(earlier.target) === target &&
          (!proofUrl || proofUrl === earlier.subscriberInfoProofUrl);
        if (!target || target === adapter.normalize(current) || isAsBefore) return;

        await ask(value, proofUrl);
      }),

    verify: (code) =>
      press(async () => {
        const { phase, pending } = state;
        if (phase !== 'pending' || !pending || isLocked() || !/^[0-9]{6}$/.test(code)) return;
        if (pending.expiresAt <= adapter.now()) return change({ phase: 'expired' });

        change({ phase: 'verifying' });
        try {
          await journal();
        } catch (error) {
          change({ phase: 'pending' });
          throw error;
        }
        unsettledCode = code;
        await submit(code, pending);
      }),

    retry() {
      if (state.phase !== 'uncertain') return press(load);
      return press(async () => {
        const { phase, pending, target } = state;
        if (phase !== 'uncertain') return; // a reading that ran until now has settled it
        if (await adapter.recover(pending, target)) return finish();
        if (unsettledCode !== null && pending) return submit(unsettledCode, pending);
        const read = await adapter.load();
        take(read);
        if (read.pending) adopt(read.pending);
        else giveUp();
        await journal();
      });
    },

    dismiss: () =>
      press(async () => {
        const { phase, pending } = state;
        if (phase !== 'rejected' || !pending) return;
        let unclear: unknown = null;
        try {
          await adapter.dismiss(pending.requestId);
        } catch (error) {
          if (!adapter.uncertain(error)) throw error;
          unclear = error;
        }
        const read = await adapter.load();
        const isStillThere = read.pending?.requestId === pending.requestId;
        if (isStillThere && unclear) throw unclear;
        if (isStillThere && read.pending?.status === 'REJECTED') throw new Error('Chưa xác nhận được cập nhật.');
        take(read);
        if (read.pending) adopt(read.pending);
        else stopChanging(shownValue(read));
        await journal();
      }),
  };
}

/** Whether both readings of a request say the same. */
function isUnchanged(held: PendingContactChange, read: PendingContactChange, now: number): boolean {
  const isSameMoment = (one: number, other: number) =>
    Math.abs(Math.max(one, now) - Math.max(other, now)) <= SAME_DEADLINE_MS;
  const fields = [
    'requestId',
    'status',
    'target',
    'challenge',
    'reason',
    'subscriberInfoProofUrl',
    'isInReview',
  ] as const;
  return (
    fields.every((field) => held[field] === read[field]) &&
    isSameMoment(held.expiresAt, read.expiresAt) &&
    isSameMoment(held.retryAt, read.retryAt)
  );
}
