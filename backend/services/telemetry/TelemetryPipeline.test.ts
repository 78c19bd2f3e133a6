/*
 * Runs the whole pipeline against a local test cloud: events go in by `enqueue` or through the
 * logger, and the tests look at what arrived and what is still queued. Consent and network are
 * switched through a shared `state` object, and faults added to the cloud stand for a service that
 * refuses or is away.
 */
import { join } from 'node:path';
import { tempFolder } from '@backend/testing/tempFolder';
import { createLogger } from '@backend/utils/logger';
import { TELEMETRY_PATH } from '@cloud/telemetry';
import { startTestCloud } from '@devcloud/testing/startTestCloud';
import type { TelemetryConsent } from '@shared/telemetry/envelope';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { createApiClient } from '../cloud/apiClient';
import { TelemetryPipeline } from './TelemetryPipeline';

const ORIGIN = {
  app: { version: '2.0.0', channel: 'stable' },
  device: { os: 'darwin', osVersion: '24', arch: 'arm64', locale: 'en' },
};
const SECONDS = 1000;

let nextId = 0;
const envelope = (changes = {}) => {
  nextId += 1;
  return {
    eventId: `event-${nextId}`,
    kind: 'slide.added',
    v: 1,
    timestamp: new Date().toISOString(),
    installId: 'install',
    sessionId: 'run',
    teamId: null,
    ...ORIGIN,
    props: {},
    ...changes,
  };
};

beforeEach(() => void vi.spyOn(console, 'error').mockReturnValue());

/**
 * The pipeline gets functions that read `state` at each call, so a test can change consent or
 * network midway without building a new pipeline.
 */
async function setUp(consent: TelemetryConsent | null = 'opted-in') {
  const { cloud, line } = await startTestCloud();
  const api = createApiClient(line.address);
  const state = { consent, isOnline: true };
  const pipeline = new TelemetryPipeline({
    dbPath: join(tempFolder(), 'telemetry.db'),
    getConsent: () => state.consent,
    getInstallId: () => 'install',
    getOrigin: () => ORIGIN,
    isOnline: () => state.isOnline,
    post: (events) => api.post(TELEMETRY_PATH, { events }, { skipAuth: true, retry: false }),
  });
  onTestFinished(() => pipeline.stop());

  const arrived = () => cloud.services.telemetry.events().map(({ event_name }) => event_name);
  return { cloud, pipeline, state, arrived };
}

it('uploads in batches, and drops only what is malformed or refused', async () => {
  const { cloud, pipeline, arrived } = await setUp();
  // Of 28 candidates two are malformed. The 26 good ones are more than one batch of 25, which
  // starts an upload at once and leaves one waiting.
  pipeline.enqueue([null, { ...envelope(), kind: 7 }, ...Array.from({ length: 26 }, () => envelope())]);
  await expect.poll(arrived).toHaveLength(25);
  expect(cloud.requests[0]?.headers.authorization).toBeUndefined();

  // Polled, because the rows are removed only after the answer is back, a little later than the
  // events arrive.
  await expect.poll(() => pipeline.size()).toBe(1);
  // A 400 is final: the last event is dropped, not kept for another attempt.
  cloud.faults.add(`POST ${TELEMETRY_PATH}`, { instead: { status: 400 }, times: 1 });
  await pipeline.upload();
  expect(pipeline.size()).toBe(0);
});

it('tries again after a while when the service is away, and costs no attempt without a network', async () => {
  const { cloud, pipeline, state, arrived } = await setUp();
  // Only `Date` is faked. The real timers must go on running, as the requests to the test cloud
  // need them.
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  pipeline.enqueue([envelope()]);

  state.isOnline = false;
  await pipeline.upload();
  expect(cloud.requests).toEqual([]);

  state.isOnline = true;
  cloud.faults.add(`POST ${TELEMETRY_PATH}`, { instead: { status: 503 }, times: 1 });
  await pipeline.upload();
  // After one failed attempt the wait is 30 s times 0.75 to 1.25, so 22.5 to 37.5 s. At 22 s
  // nothing is due yet; 16 s later, at 38 s, it must be. Had the upload without a network counted
  // as an attempt, the wait would be at least 45 s and the last check would fail.
  vi.setSystemTime(Date.now() + 22 * SECONDS);
  await pipeline.upload();
  expect(arrived()).toEqual([]);

  vi.setSystemTime(Date.now() + 16 * SECONDS);
  await pipeline.upload();
  expect(arrived()).toEqual(['slide.added']);
});

it('never sends what the operator has not agreed to, even where it could not be deleted', async () => {
  const { pipeline, state, arrived } = await setUp(null);
  pipeline.enqueue([envelope()]);
  await pipeline.upload();
  // With no answer on consent yet, the event is neither sent nor deleted.
  expect(pipeline.size()).toBe(1);

  state.consent = 'opted-out';
  // Without an install id the consent event outlasts the clearing of traceable rows, so it alone
  // is sent, while the earlier event is deleted.
  const anonymous = { installId: undefined, sessionId: undefined, device: undefined };
  pipeline.enqueue([envelope({ ...anonymous, kind: 'consent.changed' })]);
  await pipeline.upload();
  expect(arrived()).toEqual(['consent.changed']);
  expect(pipeline.size()).toBe(0);
});

it('holds logged errors until the operator agrees, and reports each once and without secrets', async () => {
  const { cloud, pipeline } = await setUp();
  pipeline.start();
  const log = createLogger('Songs');
  const error = new Error('Cannot open /Users/Ann Lee/songs.db');

  // The same namespace and message twice, which must give one report.
  for (let count = 0; count < 2; count += 1) log.error('Failed for ann@church.example', error);
  pipeline.setConsent('pending');
  expect(pipeline.size()).toBe(0);

  pipeline.setConsent('opted-in');
  await pipeline.upload();
  const reports = cloud.services.telemetry.events('error.report');
  expect(reports).toMatchObject([
    {
      install_id: 'install',
      properties: { message: 'Failed for <email>', errorName: 'Error', source: 'main' },
    },
  ]);
  expect(JSON.stringify(reports)).not.toMatch(/Ann Lee|church\.example/);

  pipeline.setConsent('opted-out');
  // An error logged while opted out is not held for later, so agreeing again releases nothing.
  log.error('Another failure');
  pipeline.setConsent('opted-in');
  expect(pipeline.size()).toBe(0);
});
