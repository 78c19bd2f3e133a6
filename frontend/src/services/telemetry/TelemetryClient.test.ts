/*
 * Runs the client against a mocked outbox that collects the envelopes it is handed. Consent and
 * disabled events sit in a mutable state object, which the client reads through getters, so a test
 * can change them midway.
 */
import type { TelemetryConsent, TelemetryEnvelope } from '@shared/telemetry/envelope';
import { expect, it, vi } from 'vitest';
import { TelemetryClient } from './TelemetryClient';

const ORIGIN = {
  installId: 'install',
  app: { version: '2.0.0', channel: 'stable' },
  device: { os: 'darwin', osVersion: '24', arch: 'arm64', locale: 'en' },
};

function setUp(consent: TelemetryConsent) {
  const state = { consent, disabledEvents: [''] };
  const sent: TelemetryEnvelope[] = [];
  const outbox = {
    enqueue: vi.fn(async (envelopes: TelemetryEnvelope[]) => void sent.push(...envelopes)),
    purgeQueue: vi.fn(async () => 0),
  };
  const client = new TelemetryClient({
    origin: ORIGIN,
    getConsent: () => state.consent,
    // At a rate of 0, only the kinds that are exempt from sampling get through, which keeps the
    // outcome free of chance.
    getSettings: () => ({ globalSampleRate: 0, disabledEvents: state.disabledEvents }),
    getTeamId: () => 'grace',
    outbox,
  });
  const emit = (kind: string, props = {}) => client.receive({ kind, v: 1, props });
  const kinds = () => sent.map(({ kind }) => kind);
  return { client, state, outbox, sent, emit, kinds };
}

it('keeps the latest events until the operator agrees, then sends them together', async () => {
  const { client, state, outbox, sent, emit } = setUp('pending');
  // The buffer holds 256, so of 300 events the first 44, with index 0 to 43, are pushed out.
  for (let index = 0; index < 300; index += 1) emit('slide.added', { index });
  await client.flush();
  expect(outbox.enqueue).not.toHaveBeenCalled();

  state.consent = 'opted-in';
  await client.consentChanged();
  expect(outbox.enqueue).toHaveBeenCalledOnce();
  // These are the 256 kept events and the consent event, which goes in front.
  expect(sent).toHaveLength(257);
  expect(sent[0]).toMatchObject({ kind: 'consent.changed', installId: 'install', props: { granted: true } });
  expect(sent[1]).toMatchObject({ teamId: 'grace', props: { index: 44 } });
});

it('forgets everything when the operator opts out, and tells only that somebody did', async () => {
  const { client, state, outbox, sent, emit } = setUp('pending');
  emit('slide.added');
  state.consent = 'opted-out';
  // A failed purge must not stop the opt-out from being counted.
  outbox.purgeQueue.mockRejectedValueOnce(new Error('The file is damaged'));
  await client.consentChanged();
  // Refused, because consent is read again for each event.
  emit('slide.added');

  // The exact match also proves that no install, device, session or team detail is sent along.
  expect(sent).toEqual([
    {
      eventId: expect.any(String),
      kind: 'consent.changed',
      v: 1,
      timestamp: expect.any(String),
      app: ORIGIN.app,
      props: { granted: false },
    },
  ]);
});

it('leaves out what is switched off or sampled away, and counts what was lost', async () => {
  const { client, state, outbox, emit, kinds } = setUp('opted-in');
  state.disabledEvents = ['slide.deleted'];
  // The first kind is disabled, the second is sampled away at rate 0, and the third is exempt from
  // sampling.
  for (const kind of ['slide.deleted', 'ux.rage_click', 'slide.added']) emit(kind);
  await client.flush();
  expect(kinds()).toEqual(['slide.added']);

  outbox.enqueue.mockRejectedValueOnce(new Error('The window is closing'));
  // The 64th event fills the buffer and starts a flush that nobody awaits, hence the polling
  // below. Its rejected batch is replaced by a single event about the loss.
  for (let count = 0; count < 64; count += 1) emit('slide.added');
  await expect.poll(kinds).toEqual(['slide.added', 'telemetry.queue.dropped']);
});
