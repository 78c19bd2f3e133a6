/*
 * Answers the phone's MIDI screen through a channel at the seat's path. The `watch` value decides
 * whether there is a session and in which mode. A session writes a new summary when the set-up,
 * the devices or the account change it, and applies the phone's edits. Nothing passes through the
 * channel until `retry` opens it, and `wait` holds everything back again. `stop` ends the session,
 * clears what was told if the seat is still held, and closes the channel last.
 */
import { phoneMidiEditSchema, phoneMidiPath, phoneMidiWatchSchema } from '@cloud/phoneMidi';
import { withTimeout } from '@shared/utils/withTimeout';
import { shallow } from 'zustand/shallow';
import type { SeatHold } from '@/services/account/seat/seatApi';
import { useAccountStore } from '@/stores/account/accountStore';
import { useMidiRuntimeStore } from '@/stores/midi/midiRuntimeStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';
import { applyPhoneMidiEdit, NOT_UNDERSTOOD } from './applyPhoneMidiEdit';
import { PhoneMidiChannel } from './PhoneMidiChannel';
import { PhoneMidiLearning } from './PhoneMidiLearning';
import { phoneMidiSummary } from './phoneMidiSummary';

const REMEMBERED_EDITS = 50;
const MAX_ANSWER = 300;
const FAILURE_LOG_MS = 30_000;
const CLEAR_LIMIT_MS = 1500;

const logger = createRendererLogger('PhoneMidi');

const computerName = () => useAccountStore.getState().selectedSeat?.name ?? 'this computer';

/** Serves the phone's MIDI screen while it shows. */
function startPhoneSession(channel: PhoneMidiChannel, since: number) {
  const seen: string[] = [];
  let written = '';

  const answer = (id: string, { ok, text }: { ok: boolean; text: string }) =>
    void channel.write('editResult', { id, ok, text: text.slice(0, MAX_ANSWER) });

  const learning = new PhoneMidiLearning({
    onHeard: (heard) => void channel.write('heard', { ...heard }),
    onRefused: (text) => answer('learn', { ok: false, text }),
  });

  async function summarize(): Promise<void> {
    const setup = useUnifiedStore.getState().settings.midi;
    const summary = phoneMidiSummary(setup, useMidiRuntimeStore.getState(), computerName());
    const text = JSON.stringify(summary);
    // Compared without `at`, which would make every summary look new.
    if (text === written) return;

    // Noted before the write is awaited, so that a change in the meantime is compared with the
    // newest text.
    written = text;
    const isWritten = await channel.write('summary', { ...summary, at: Date.now() });
    // After a failed write the text is forgotten, so the next change sends it again. If a newer
    // summary has taken its place, that one's own outcome counts.
    if (!isWritten && written === text) written = '';
  }

  function takeEdit(value: unknown): void {
    const { data: edit } = phoneMidiEditSchema.safeParse(value);
    if (!edit || seen.includes(edit.id)) return;

    // Remembered before its age is checked and before it is applied, so that an old or failing
    // edit isn't taken up again when the same value is delivered twice.
    seen.push(edit.id);
    if (seen.length > REMEMBERED_EDITS) seen.shift();
    // Stamped before this visit to the screen began, so it is passed over without an answer.
    if (edit.at < since) return;

    try {
      answer(edit.id, applyPhoneMidiEdit(edit.op, { computerName: computerName() }));
    } catch (error) {
      logger.throttle('edit-failed', FAILURE_LOG_MS, 'warn', 'Phone MIDI request failed', error);
      answer(edit.id, { ok: false, text: NOT_UNDERSTOOD });
    }
  }

  const subscriptions = [
    useUnifiedStore.subscribe((state) => state.settings.midi, summarize),
    useMidiRuntimeStore.subscribe((state, before) => {
      // Learning changes this store too, but the summary reads only these two fields.
      if (!shallow([state.access, state.inputs], [before.access, before.inputs])) void summarize();
    }),
    useAccountStore.subscribe(summarize),
    channel.listen('edit', takeEdit),
  ];
  // The store subscriptions report only later changes, so the first summary is asked for here.
  void summarize();

  return {
    setMode: (mode: 'view' | 'learn') => learning.setMode(mode),
    /** Another computer may have told it of its own set-up meanwhile. */
    tellAnew(): void {
      written = '';
      void summarize();
    },
    stop(): void {
      for (const unsubscribe of subscriptions) unsubscribe();
      learning.stop();
    },
  };
}

/** Lets the seat's phone see and change the MIDI set-up of this computer, once `retry` says that it has its seat. */
export function serveMidiToPhone({ teamId, seatId }: Pick<SeatHold, 'teamId' | 'seatId'>) {
  const channel = new PhoneMidiChannel(phoneMidiPath(teamId, seatId));
  let session: ReturnType<typeof startPhoneSession> | null = null;

  function endSession(): void {
    session?.stop();
    session = null;
  }

  const stopListening = channel.listen('watch', (value) => {
    const { data: watch } = phoneMidiWatchSchema.safeParse(value);
    logger.change(
      'watch',
      watch !== undefined,
      'debug',
      watch ? 'Phone is on the MIDI screen' : 'Phone left the MIDI screen',
    );

    if (watch) {
      // `since` comes from the value that began the session. Later ones change only the mode.
      session ??= startPhoneSession(channel, watch.since);
      session.setMode(watch.mode);
    } else if (session) {
      // Ended first, so that no new summary can follow the clearing.
      endSession();
      void channel.clear();
    }
  });

  return {
    retry(): void {
      // `open` delivers held values at once, so a held `watch` may begin or end a session within
      // that call.
      const before = session;
      channel.open();
      // One that has only begun tells it by itself.
      if (session === before) session?.tellAnew();
    },
    wait: () => channel.close(),

    /** Settles once nothing of this computer is left with the phone, or that takes too long. */
    async stop({ hasClaim }: { hasClaim: boolean }): Promise<void> {
      // Comes first, so that a late `watch` value can't begin a new session during the clean-up.
      stopListening();
      const wasServing = session !== null;
      endSession();
      // Whoever has the seat answers the phone in the same place, and may have done so already.
      if (wasServing && hasClaim) await withTimeout(channel.clear(), CLEAR_LIMIT_MS, { fallback: undefined });
      // Only after the clearing, because a closed channel refuses every write, including those
      // that clear.
      channel.close();
    },
  };
}
