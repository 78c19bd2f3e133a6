/*
 * Checks which microphone source is active, and what a phone source sends as its connection to the
 * relay comes and goes. The first group drives a SourceManager whose callbacks and fake phone
 * write into one list, `told`, so the assertions cover the order of events as well as the events.
 * The last test runs a RemoteMicSource against a test cloud in real time, and polls the frames
 * that arrived on each connection.
 */
import { CHURCHES } from '@devcloud/churches';
import { startTestCloud } from '@devcloud/testing/startTestCloud';
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import type { RelayUplink } from '../relay/RelayUplink';
import { RemoteMicSource } from './RemoteMicSource';
import { SourceManager } from './SourceManager';

const NO_UPLINK: RelayUplink = {
  recordNavigation: () => {},
  sendVerseConfirmResolve: () => {},
  sendSessionAliveAck: () => {},
  syncLiveItem: () => {},
  getHashKey: () => null,
  sendFollowerContext: () => false,
  sendFollowerManual: () => false,
  sendFollowerStop: () => false,
};

describe('which microphone is listened to', () => {
  let isStreaming: boolean;
  let told: string[];
  // The status callback of the latest phone, set when the manager calls createPhone. A test has to
  // switch to 'mobile-mic' before it can report anything.
  let report: (status: string) => void;
  let sources: SourceManager;

  beforeEach(() => {
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    isStreaming = false;
    told = [];
    sources = new SourceManager({
      local: NO_UPLINK,
      endLocalSession: () => void told.push('local session ends'),
      announce: (source) => void told.push(source),
      phoneLost: () => void told.push('phone lost'),
      createPhone(onStatus) {
        report = onStatus;
        return {
          ...NO_UPLINK,
          start: () => void told.push('phone begins'),
          stop: () => void told.push('phone ends'),
          isActivelyStreaming: () => isStreaming,
          refreshToken: (token) => void told.push(token),
          stopRemoteMic: () => {},
        };
      },
    });
    // Gives each test a running local session to leave. What this switch tells is then emptied
    // out, so the expectations hold only the test's own events.
    sources.switchTo('local-mic');
    told.length = 0;
  });

  it('lets one go before the next begins', () => {
    sources.switchTo('mobile-mic');
    // A switch to the source already in use leaves no entry in `told`.
    sources.switchTo('mobile-mic');
    sources.refreshToken('token');
    sources.switchTo('local-mic');
    // With the local microphone in use there is no phone to take a token, so 'none' must not turn
    // up in the list.
    sources.refreshToken('none');
    expect(told).toEqual([
      'local session ends',
      'phone begins',
      'mobile-mic',
      'token',
      'phone ends',
      'local-mic',
    ]);
  });

  it('keeps a phone that is heard, and says so, unless the phone itself was turned off', () => {
    sources.switchTo('mobile-mic');
    isStreaming = true;
    // Neither this switch nor the error ends a phone that is streaming. Each announces
    // 'mobile-mic' again, which with the first switch makes the three equal entries.
    sources.switchTo('off');
    report('error');
    expect([sources.active, told.slice(-3)]).toEqual(['mobile-mic', Array(3).fill('mobile-mic')]);

    // The second argument overrides the protection of a streaming phone.
    sources.switchTo('local-mic', true);
    expect(sources.active).toBe('local-mic');
  });

  it('turns listening off when a phone stays lost for 20 seconds', () => {
    sources.switchTo('mobile-mic');
    report('reconnecting');
    vi.advanceTimersByTime(19_000);
    // Being active again cancels the countdown at 19 seconds, and the next loss starts a new one.
    // A repeated 'reconnecting' does not restart it: 10,000 + 9,999 + 1 ms make up the 20 seconds.
    report('active');
    report('reconnecting');
    vi.advanceTimersByTime(10_000);
    report('reconnecting');
    vi.advanceTimersByTime(9999);
    expect(sources.active).toBe('mobile-mic');
    vi.advanceTimersByTime(1);
    expect(told.slice(-3)).toEqual(['phone ends', 'off', 'phone lost']);

    // What the lost phone still says is no news.
    sources.switchTo('local-mic');
    // No new phone was created, so `report` still belongs to the one that was given up.
    report('error');
    expect(sources.active).toBe('local-mic');
  });
});

it('tells a phone session again what may have been lost, once the relay has asked', async () => {
  vi.spyOn(Math, 'random').mockReturnValue(0);
  const { cloud, line, signIn } = await startTestCloud();
  vi.stubEnv('COMPANION_API_URL', line.address);
  const { phones } = cloud.services.listening;
  const source = new RemoteMicSource({
    scope: { teamId: CHURCHES.grace.teamId, seatId: 'hall' },
    getToken: async () => signIn(),
    liveItem: { kind: 'other' },
    sink: {},
  });
  onTestFinished(() => source.stop());
  const context = {
    hashKeyId: 'seat',
    hashFormatVersion: 1,
    items: [],
    decks: [],
    stopCodes: [],
    snapshot: { states: [] },
    seat: null,
    contextEpoch: 1,
  };
  // Undefined until that connection exists, which lets a poll wait for it.
  const sentBy = (connection: number) => phones.computers[connection]?.frames.map(({ type }) => type);

  source.start();
  await expect.poll(() => phones.computers.length).toBe(1);
  // Nothing is listening at the relay yet, so the context is turned down. The same call returns
  // true once the phone is on.
  expect(source.sendFollowerContext(context)).toBe(false);
  phones.turnOn('hall');
  await expect.poll(() => sentBy(0)).toEqual(['live_item']);
  expect(source.sendFollowerContext(context)).toBe(true);

  // Refused, and so fetched anew.
  source.refreshToken('forged');
  // The forged token leads to a second connection. The context goes out on it first, though the
  // test did not send it again.
  await expect.poll(() => sentBy(1)?.slice(0, 2)).toEqual(['follower_context', 'live_item']);
  await expect.poll(() => source.isActivelyStreaming()).toBe(true);

  phones.hangUp('hall');
  await expect.poll(() => source.isActivelyStreaming()).toBe(false);
});
