import {
  PHONE_MIDI_ANSWERS,
  phoneMidiEditSchema,
  phoneMidiPath,
  phoneMidiWatchSchema,
} from '@cloud/phoneMidi';
import { shallow } from 'zustand/shallow';
import type { SeatHold } from '@/services/account/seat/seatApi';
import type { CloudFields } from '@/services/cloud/CloudDb';
import { getPresenceDb } from '@/services/cloud/cloudClient';
import type { PresenceDb } from '@/services/cloud/PresenceDb';
import { useAccountStore } from '@/stores/account/accountStore';
import { useMidiRuntimeStore } from '@/stores/midi/midiRuntimeStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';
import { applyPhoneMidiEdit, NOT_UNDERSTOOD } from './applyPhoneMidiEdit';
import { PhoneMidiLearning } from './PhoneMidiLearning';
import { phoneMidiSummary } from './phoneMidiSummary';

const REMEMBERED_EDITS = 50;
const MAX_ANSWER = 300;
const FAILURE_LOG_MS = 30_000;

const logger = createRendererLogger('PhoneMidi');

const computerName = () => useAccountStore.getState().selectedSeat?.name ?? 'this computer';

interface Channel {
  listen(kind: 'watch' | 'edit', onValue: (value: unknown) => void): () => void;
  write(kind: (typeof PHONE_MIDI_ANSWERS)[number], fields: CloudFields): Promise<void>;
  clear(): void;
}

function openChannel(db: PresenceDb, path: string): Channel {
  let isFailing = false;

  async function report(work: Promise<unknown>): Promise<boolean> {
    const hasFailed = await work.then(
      () => false,
      () => true,
    );
    if (hasFailed !== isFailing)
      logger.warn(hasFailed ? 'Phone MIDI write failed' : 'Phone MIDI write recovered');
    isFailing = hasFailed;
    return !hasFailed;
  }

  return {
    listen: (kind, onValue) =>
      db.watchValue(`${path}/${kind}`, onValue, () =>
        logger.change(`listener-${kind}`, 'failed', 'warn', 'Phone MIDI listener failed'),
      ),
    async write(kind, fields) {
      if (!(await report(db.set(`${path}/${kind}`, fields)))) throw new Error(`${kind} was not written`);
    },
    clear: () => void report(Promise.all(PHONE_MIDI_ANSWERS.map((kind) => db.remove(`${path}/${kind}`)))),
  };
}

/** Serves the phone's MIDI screen while it shows. */
function startPhoneSession(channel: Channel, since: number) {
  const seen: string[] = [];
  let written = '';

  const answer = (id: string, { ok, text }: { ok: boolean; text: string }) =>
    void channel.write('editResult', { id, ok, text: text.slice(0, MAX_ANSWER) }).catch(() => {});

  const learning = new PhoneMidiLearning({
    onHeard: (heard) => void channel.write('heard', { ...heard }).catch(() => {}),
    onRefused: (text) => answer('learn', { ok: false, text }),
  });

  function summarize(): void {
    const setup = useUnifiedStore.getState().settings.midi;
    const summary = phoneMidiSummary(setup, useMidiRuntimeStore.getState(), computerName());
    const text = JSON.stringify(summary);
    if (text === written) return;

    written = text;
    channel.write('summary', { ...summary, at: Date.now() }).catch(() => {
      if (written === text) written = '';
    });
  }

  function takeEdit(value: unknown): void {
    const { data: edit } = phoneMidiEditSchema.safeParse(value);
    if (!edit || seen.includes(edit.id)) return;

    seen.push(edit.id);
    if (seen.length > REMEMBERED_EDITS) seen.shift();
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
      if (!shallow([state.access, state.inputs], [before.access, before.inputs])) summarize();
    }),
    useAccountStore.subscribe(summarize),
    channel.listen('edit', takeEdit),
  ];
  summarize();

  return {
    setMode: (mode: 'view' | 'learn') => learning.setMode(mode),
    stop({ isTakenOver }: { isTakenOver: boolean }): void {
      for (const unsubscribe of subscriptions) unsubscribe();
      learning.stop();
      // The other computer answers the phone in the same place, and may have done so already.
      if (!isTakenOver) channel.clear();
    },
  };
}

/** Lets the seat's phone see and change the MIDI set-up of this computer. Answers its clean-up. */
export function serveMidiToPhone({ teamId, seatId }: Pick<SeatHold, 'teamId' | 'seatId'>) {
  let session: ReturnType<typeof startPhoneSession> | null = null;
  let stopListening = () => {};
  let isStopped = false;

  function follow(channel: Channel, value: unknown): void {
    const { data: watch } = phoneMidiWatchSchema.safeParse(value);
    logger.change(
      'watch',
      watch !== undefined,
      'debug',
      watch ? 'Phone is on the MIDI screen' : 'Phone left the MIDI screen',
    );

    if (watch) {
      session ??= startPhoneSession(channel, watch.since);
      session.setMode(watch.mode);
    } else {
      session?.stop({ isTakenOver: false });
      session = null;
    }
  }

  getPresenceDb()
    .then((db) => {
      const channel = openChannel(db, phoneMidiPath(teamId, seatId));
      if (!isStopped) stopListening = channel.listen('watch', (value) => follow(channel, value));
    })
    .catch((error: unknown) => logger.warn('Phone MIDI listener failed', error));

  return (end: { isTakenOver: boolean }): void => {
    isStopped = true;
    stopListening();
    session?.stop(end);
    session = null;
  };
}
