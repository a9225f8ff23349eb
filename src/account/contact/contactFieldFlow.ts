import { actionConnectionMessage, markActionConnectionFailure } from '@/core/network/actionFailures';
import { laterInFront } from '@/core/screen/laterInFront';
import type { PendingContactChange } from './contactChangeRules';
import type { ContactFieldAdapter, ContactReading, ContactValue } from './contactFieldAdapter';
import type { ContactFieldState, ContactPhase } from './contactFieldState';

/** The change of one number or address. Every page that shows or edits it uses the same one. No call fails: see `error`. */
export interface ContactFieldFlow {
  getState(): ContactFieldState;
  /** Calls the listener after every change; answers "unsubscribe". */
  subscribe(listener: () => void): () => void;
  /** After an applied change: begins the next one. */
  beginEditing(): void;
  updateDraft(text: string): void;
  /** Reads the server again. For pages, which do it by themselves every few seconds. */
  load(): Promise<void>;
  /** Asks for the change. A rider's empty address removes the one they have. `proofUrl`: the photo for a number. */
  request(value: string, proofUrl?: string): Promise<void>;
  verify(code: string): Promise<void>;
  /** For a press on "try again": finds out what became of an unclear request or code, else reads the server again. */
  retry(): Promise<void>;
  /** The user has read why the change was rejected. */
  dismiss(): Promise<void>;
}

interface RunningAction {
  /** Reads again for a page. The user does not wait for it, and a press does not either. */
  isSilent: boolean;
  done: Promise<void>;
  giveWay(): void;
}

/** A code sent just before its request ended may still change the value: keep asking for so long after the end. */
const SETTLING_GRACE_MS = 300_000;
/** An accepted code ends the session within minutes. So if its answer was lost, ask again, also after the page has closed. */
const SETTLE_AGAIN_MS = 10_000;
/** Deadlines come out a little different each time they are read. */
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
  let heldCode: string | null = null; // was sent and got no clear answer: may have to go again. Never stored
  let uselessRequestId = ''; // a request for an address that another account has
  let hasToldUnsavedDraft = false;
  let callOffSettling = () => {};

  function change(changes: Partial<ContactFieldState>): void {
    const fields = Object.keys(changes) as (keyof ContactFieldState)[];
    if (!adapter.current() || fields.every((field) => Object.is(state[field], changes[field]))) return;
    state = { ...state, ...changes };
    for (const listener of [...listeners]) listener();
    onChange();
  }

  /**
   * One action at a time. A press during another one is dropped; it ends a silent reading, which has changed nothing yet.
   * A reading joins whatever runs.
   */
  function run(work: (gaveWay: Promise<void>) => Promise<void>, kind: 'press' | 'reading'): Promise<void> {
    const before = running;
    if (before && (kind === 'reading' || !before.isSilent)) return before.done;
    if (!adapter.current()) return Promise.resolve();

    const isSilent = kind === 'reading' && state.loaded;
    let giveWay = () => {};
    const gaveWay = new Promise<void>((resolve) => {
      giveWay = resolve;
    });
    before?.giveWay();
    // The first reading is tried again every few seconds: its failure stays, so that it is told once.
    if (kind === 'press') change({ busy: true, error: null });
    else if (!isSilent) change({ busy: true });

    const act = async () => {
      await before?.done;
      let outcome: Partial<ContactFieldState> = {};
      try {
        if (adapter.current()) await work(gaveWay);
      } catch (error) {
        if (kind === 'press' && !actionConnectionMessage(error)) markActionConnectionFailure(error); // so that the user is told
        const lockUntil = adapter.now() + adapter.lockSeconds(error) * 1000;
        // Nobody waits for a silent reading, and the next one comes in seconds: its failure is no news.
        outcome = { ...(!isSilent && { error }), lockUntil: Math.max(state.lockUntil, lockUntil) };
        callOffSettling();
        if (state.phase === 'uncertain')
          callOffSettling = laterInFront(SETTLE_AGAIN_MS, () => void run(load, 'reading'));
      }
      running = null;
      change(isSilent ? outcome : { ...outcome, busy: false });
    };
    const action: RunningAction = { isSilent, giveWay, done: Promise.resolve() };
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

  /** Notes the change, and goes on even if that fails. */
  function noteOutcome(): void {
    journal().catch(() => {});
  }

  async function restore(): Promise<void> {
    if (isRestored) return;
    const stored = await adapter.restore();
    isRestored = true;
    // The app was closed while it sent a code. The code is not stored, so only ask the server what it has changed.
    if (stored) change({ ...stored, phase: stored.phase === 'verifying' ? 'uncertain' : stored.phase });
  }

  /** Goes on with the request that the server holds. */
  function adopt(open: PendingContactChange): void {
    heldCode = null;
    const { pending: held } = state;
    const isKnown = held?.requestId === open.requestId;
    const isOpen = open.expiresAt > adapter.now();
    change({
      pending: held && saysTheSame(held, open, adapter.now()) ? held : open, // a page is drawn anew only for news
      target: open.target,
      draft: isKnown ? state.draft : open.target,
      phase: open.status === 'REJECTED' ? 'rejected' : isOpen ? 'pending' : 'expired',
    });
  }

  function giveUp(): void {
    heldCode = null;
    change({ phase: 'expired', pending: null });
  }

  async function finish(): Promise<void> {
    if (!adapter.current()) return;
    await adapter.completed();
    heldCode = null;
    change({
      phase: 'applied',
      current: state.target,
      unverifiedEmail: undefined,
      pending: null,
      error: null,
    });
    noteOutcome(); // if the old note stays, the next start finds that the change was made
  }

  async function load(gaveWay?: Promise<void>): Promise<void> {
    await restore();
    const read = await (gaveWay ? Promise.race([adapter.load(), gaveWay]) : adapter.load());
    if (!read || !adapter.current()) return;
    take(read);

    const { phase, target, pending } = state;
    const isMade = target !== '' && adapter.normalize(read.current) === adapter.normalize(target);
    if (isMade && SENT.includes(phase) && (await adapter.recover(pending, target))) return finish();

    const open = read.pending?.requestId === uselessRequestId ? null : read.pending;
    const isOver = (request: PendingContactChange) => adapter.now() > request.expiresAt + SETTLING_GRACE_MS;
    if (open) {
      const isUnsettled = phase === 'uncertain' && heldCode !== null && pending?.requestId === open.requestId;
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
    if (wasFound || isCodeOver) change({ error: null }); // the request was found, or its code has lapsed: the error is outdated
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

  /** Asks for the change. If that fails, the field is as it was before; without a clear answer it is "uncertain". */
  async function ask(value: string, proofUrl: string): Promise<void> {
    const { phase, pending: earlier } = state;
    const target = adapter.normalize(value);
    let isStored = false;
    heldCode = null;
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

  /** Sends the code; afterwards the change is applied, or it is known what the user can do. */
  async function submit(code: string, pending: PendingContactChange): Promise<void> {
    let isApplied = false;
    try {
      await adapter.verify(pending, code, state.target);
      isApplied = true;
      await finish();
    } catch (error) {
      if (isApplied || adapter.uncertain(error)) change({ phase: 'uncertain' });
      else {
        heldCode = null;
        if (adapter.editAfterConflict(error)) {
          uselessRequestId = pending.requestId;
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
          if (!hasToldUnsavedDraft) change({ error }); // not at every letter
          hasToldUnsavedDraft = true;
        },
      );
    },

    load: () => run(load, 'reading'),

    request: (value, proofUrl = '') =>
      press(async () => {
        const { phase, current, pending: earlier } = state;
        const target = adapter.normalize(value);
        const isInReview = phase === 'pending' && earlier?.isInReview; // the user may still ask for another number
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
        heldCode = code;
        await submit(code, pending);
      }),

    retry() {
      if (state.phase !== 'uncertain') return press(load);
      return press(async () => {
        const { phase, pending, target } = state;
        if (phase !== 'uncertain') return; // a reading that was running has settled it
        if (await adapter.recover(pending, target)) return finish();
        if (heldCode !== null && pending) return submit(heldCode, pending);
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

/** Whether the server tells of this request what is known already. */
function saysTheSame(held: PendingContactChange, read: PendingContactChange, now: number): boolean {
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
