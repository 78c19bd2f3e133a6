/*
 * Runs the smart features handler against a local test cloud, so requests, sign-in and faults take
 * the real path through the cloud client. The start helper wires the handler into a fake program
 * and returns functions that call its channels as the main window would. The tests cover how
 * failures become codes, how nulls in an answer are dropped, and which requests must never leave
 * the computer.
 */
import { startTestCloud } from '@devcloud/testing/startTestCloud';
import { smartFeaturesChannels } from '@shared/bridge/smartFeatures';
import { afterEach, expect, it, vi } from 'vitest';
import { receiveIdToken } from '../../services/cloud/idTokenBridge';
import { setTokenProvider } from '../../services/cloud/tokenSource';
import { fakeProgram } from '../../testing/fakeProgram';
import { SmartFeaturesHandler } from './SmartFeaturesHandler';

const FEATURES = { stanzas: [{ lines: [], rhymeWithNext: [], sharedLeadingWords: [] }], maxLinesPerSlide: 3 };

// The token and its provider are module state. Without this reset a later test would begin signed
// in, and the signed-out check would fail.
afterEach(() => {
  receiveIdToken(null);
  setTokenProvider(null);
});

async function start() {
  const { cloud, line, signIn } = await startTestCloud();
  // Points the client at the test cloud's address, which start has to do before a channel is
  // invoked.
  vi.stubEnv('SMART_FEATURES_API_URL', line.address);
  vi.spyOn(console, 'error').mockImplementation(() => {});

  const { registry, mainWindow } = fakeProgram();
  for (const entry of new SmartFeaturesHandler(() => 'best-model').getHandlers()) registry.bind(entry);
  const { designSlides, splitFromFeatures } = smartFeaturesChannels;
  return {
    cloud,
    // Both places need the same token: the bridge holds the current one, and the provider answers
    // when a token is asked for.
    signIn() {
      const token = signIn();
      receiveIdToken(token);
      setTokenProvider(async () => token);
    },
    split: () => mainWindow.invoke(splitFromFeatures.name, { features: FEATURES }),
    design: (sermonNotes: string) => mainWindow.invoke(designSlides.name, { sermonNotes }),
  };
}

// Each row takes another branch: 401 means signed out, 403 is in the list of service faults, 502
// is at least 500, a text in place of slides fails the schema, 404 matches none of these, and a
// dropped connection is a network failure.
it.each([
  ['signed_out', { status: 401 }],
  ['unavailable', { status: 403 }],
  ['unavailable', { status: 502 }],
  ['unavailable', { json: { slides: 'none' } }],
  ['failed', { status: 404 }],
  ['offline', 'hang-up'],
] as const)('says "%s" of a splitter that answers %j', async (code, instead) => {
  const { cloud, signIn, split } = await start();
  // Before sign-in the handler answers by itself, which the empty request list confirms.
  expect(await split()).toEqual({ slides: [], code: 'signed_out' });
  expect(cloud.requests).toHaveLength(0);

  signIn();
  cloud.faults.add('POST /split-from-features', { instead });
  expect(await split()).toEqual({ slides: [], code });
});

it('takes null for what an answer leaves out', async () => {
  const { cloud, signIn, split } = await start();
  signIn();
  // The faked answer adds a null section to this slide, and the expected result is the slide
  // without it.
  const slide = { stanza: 0, lineStart: 0, lineEnd: 0 };
  cloud.faults.add('POST /split-from-features', {
    instead: { json: { slides: [{ ...slide, section: null }] } },
  });
  expect(await split()).toEqual({ slides: [slide] });
});

it('has notes designed by the model of the day, and refuses what is too long without asking', async () => {
  const { cloud, signIn, design } = await start();
  signIn();

  // One character over the limit. The pattern wants both numbers grouped with commas, so it relies
  // on an English-style locale.
  expect(await design('x'.repeat(100_001))).toMatchObject({
    success: false,
    error: expect.stringMatching(/100,001.*100,000/),
  });
  expect(cloud.requests).toHaveLength(0);

  expect(await design('Love')).toMatchObject({ success: true, group_title: 'Love' });
  // The model name comes from the callback given to the handler, not from the page's request.
  expect(JSON.parse(cloud.requests[0]?.body ?? '')).toEqual({
    sermonNotes: 'Love',
    requestedModel: 'best-model',
  });
});
