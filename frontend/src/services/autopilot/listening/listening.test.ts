/*
 * Runs the real listening modules and stores against a faked bridge, a faked microphone and a fake
 * clock. Tests act as the main process by calling the listeners kept in `push`, and as the seat by
 * calling `setSeatDevices`; then they read the stores, the toasts and the recorded calls. The
 * stores and modules live on from test to test, so the setup and cleanup around each one matter.
 */
import { sleep } from '@shared/utils/sleep';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { selectSeat, useAccountStore } from '@/stores/account/accountStore';
import { setSeatDevices } from '@/stores/account/companionStore';
import { useAutopilotControlStore } from '@/stores/autopilot/autopilotControlStore';
import { useMicrophoneStore } from '@/stores/autopilot/microphoneStore';
import { useNotificationStore } from '@/stores/notifications/notificationStore';
import { captureSpeech } from './captureSpeech';
import { followListening } from './followListening';
import { listenWithComputer } from './inputSource';
import { startListening, stopListening } from './microphoneControl';

vi.mock('@/services/guides/askConsent', () => ({
  confirmMicDisclosure: async () => true,
  offerRecordingConsent() {},
}));
vi.mock('./captureSpeech', () => ({ captureSpeech: vi.fn() }));

const CHURCH = {
  id: 'grace',
  name: 'Grace Chapel',
  organizationName: '',
  memberCount: 1,
  recording: { keep: false },
};

/**
 * The tests flip `micActive`: without it the phone is still among the seat's devices but lends no
 * microphone.
 */
const PHONE = {
  connectionId: 'phone',
  userId: 'sam',
  deviceType: 'mobile' as const,
  deviceName: 'Phone',
  micActive: true,
  connectedAt: 0,
  lastHeartbeat: 0,
  ejected: false,
};

const BOOTH = { id: 'booth', name: 'Booth', isDefault: true };

type Push = (payload: unknown) => void;
const push: Record<string, Push> = {};
const stopCapture = vi.fn();
const analyser = Object.create(null);
const calls = {
  startListening: vi.fn(async () => {}),
  stopListening: vi.fn(async () => {}),
  setAutopilotContext: vi.fn(async () => ({ ok: true })),
  stopRemote: vi.fn(async () => ({ ok: true })),
  sessionAliveAck: vi.fn(async () => ({ ok: true })),
  set: vi.fn(async (active: string) => ({ ok: true, active })),
};
/**
 * Names in `calls` give their mock. Another name gives a subscribe function that keeps its
 * listener in `push` under that name and returns its removal. One bridge can serve both APIs
 * because the names used here don't clash.
 */
const bridge = new Proxy(calls, {
  get: (_calls, name: string) =>
    Reflect.get(calls, name) ??
    ((listener: Push) => {
      push[name] = listener;
      return () => delete push[name];
    }),
});

const phase = () => useMicrophoneStore.getState().phase;
/**
 * True for a phone as well, while `phase` speaks of this computer's microphone alone.
 */
const isListening = () => useAutopilotControlStore.getState().isListening;
const toasts = () => useNotificationStore.getState().toasts.map(({ message }) => message);

beforeEach(() => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  vi.mocked(captureSpeech).mockResolvedValue({ stop: stopCapture, usedDefaultInstead: false, analyser });
  vi.stubGlobal('appAPI', { cloudSettings: { relayUrl: 'ws://relay' } });
  vi.stubGlobal('aiAPI', bridge);
  vi.stubGlobal('inputSourceAPI', bridge);
  useNotificationStore.setState({ toasts: [] });
  // Comes before `followListening` subscribes. Afterwards, a change from the seat an earlier test
  // left behind would count as leaving that seat.
  useAccountStore.setState({ currentTeam: CHURCH, selectedSeat: BOOTH, sessionIdTokenSentToMain: true });
  const stop = followListening();
  onTestFinished(() => {
    setSeatDevices([]);
    // Sent while the listener is still there, so that the store, which outlives the test, goes
    // back to no source.
    push.subscribe?.('off');
    stop?.();
    // An empty record proves that teardown removed every listener the bridge had handed out.
    expect(push).toEqual({});
    vi.useRealTimers();
  });
});

test('a start that is called off opens no microphone, and one that fails ends the session', async () => {
  // Not awaited: the start has run as far as its wait for a seat, so the stop overtakes it there.
  const start = startListening();
  stopListening();
  await start;
  expect(calls.startListening).not.toHaveBeenCalled();
  expect(phase()).toBe('off');
  expect(captureSpeech).not.toHaveBeenCalled();

  vi.mocked(captureSpeech).mockRejectedValueOnce(new DOMException('', 'NotAllowedError'));
  await startListening();
  // The session opens before the microphone does, so a refused microphone has to close it again.
  expect(calls.stopListening).toHaveBeenLastCalledWith('mic-open-failed');
  expect(useMicrophoneStore.getState()).toMatchObject({
    phase: 'off',
    failure: {
      title: "The microphone didn't start",
      reason: expect.stringContaining('Microphone access is blocked.'),
    },
  });
});

test('a microphone that is unplugged ends the session, and the panel says so until the next start', async () => {
  await startListening();
  // Calls the `lost` handler that the latest start passed to `captureSpeech`, as an ended track
  // would.
  vi.mocked(captureSpeech).mock.lastCall?.[1].lost();
  expect([phase(), isListening(), calls.stopListening.mock.lastCall]).toEqual(['off', false, ['mic-lost']]);
  expect(useMicrophoneStore.getState().failure?.title).toBe('The microphone was disconnected');

  await startListening();
  expect([phase(), useMicrophoneStore.getState().failure]).toEqual(['on', null]);
});

test('a start in the first seconds waits for the sign-in, and says that it fails for as long as it does', async () => {
  const signedIn = { uid: 'sam', email: null, displayName: null };
  useAccountStore.setState({ currentTeam: null, firebaseUser: signedIn, selectedSeat: null });
  const early = startListening();
  // Eight seconds without a seat are still waited out; the twenty further down are not.
  await vi.advanceTimersByTimeAsync(8000);
  expect([phase(), calls.startListening.mock.calls.length]).toEqual(['starting', 0]);
  useAccountStore.setState({ currentTeam: CHURCH });
  selectSeat(BOOTH);
  await early;
  expect(phase()).toBe('on');

  stopListening();
  useAccountStore.setState({ selectedSeat: null });
  void startListening();
  await vi.advanceTimersByTimeAsync(20_000);
  expect(phase()).toBe('off');
  expect(toasts()).toEqual(["AutoPilot didn't start"]);
  // The one call is from the first start. The second gave up before it reached the session.
  expect(calls.startListening).toHaveBeenCalledOnce();
  expect(useMicrophoneStore.getState().failure?.reason).toContain('sign-in');

  // A seat that comes late clears the message but starts nothing.
  selectSeat(BOOTH);
  expect(useMicrophoneStore.getState().failure).toBeNull();
});

test('the microphone does not outlive its session, and the same error is told once', async () => {
  await startListening();
  expect([phase(), isListening()]).toEqual(['on', true]);

  const failure = { status: 'error', message: 'getaddrinfo ENOTFOUND relay' };
  push.onLiveScriptureStatus?.(failure);
  // The clock stands still between the two, so the second falls within the 3000 ms. The microphone
  // is already off by then, hence one `stopCapture`.
  push.onLiveScriptureStatus?.(failure);
  expect([phase(), isListening()]).toEqual(['off', false]);
  expect(stopCapture).toHaveBeenCalledOnce();
  expect(toasts()).toEqual(["AutoPilot can't reach the server"]);
});

test('the question whether it is in use ends with its session, and does not turn off the next', async () => {
  await startListening();
  push.onConfirmAlive?.({ promptId: 'p', graceMs: 60_000 });
  expect(toasts()).toEqual(['Still using Autopilot?']);

  stopListening();
  await startListening();
  // No fake time has passed, so the question went with its session and not because its 60 seconds
  // ran out.
  expect(toasts()).toEqual([]);
});

test('a phone takes over from an idle computer, and is asked to stop after two hours', async () => {
  await startListening();
  setSeatDevices([PHONE]);
  expect(toasts()).toEqual(['Phone mic detected']);
  expect(phase()).toBe('on');

  stopListening();
  // A takeover follows a change in the phone's presence, not the presence itself, so the phone has
  // to go and come back.
  setSeatDevices([]);
  setSeatDevices([PHONE]);
  // Moving the clock by 0 ms lets the pending promises settle, here the answer to `set`.
  await vi.advanceTimersByTimeAsync(0);
  expect(calls.set).toHaveBeenLastCalledWith('mobile-mic', undefined);
  expect([phase(), isListening()]).toEqual(['off', true]);

  await vi.advanceTimersByTimeAsync(2 * 60 * 60_000);
  expect(calls.stopRemote).toHaveBeenCalledOnce();
  expect(toasts()).toContain('AutoPilot paused after 2 hours');

  // The phone stays at the seat with its microphone off, which switches the source to off.
  setSeatDevices([{ ...PHONE, micActive: false }]);
  await vi.advanceTimersByTimeAsync(0);
  expect(isListening()).toBe(false);
});

test('the computer listens once the phone has turned its microphone off, or does not answer', async () => {
  onTestFinished(() => void calls.set.mockReset());
  let active = 'off';
  // As the main process does, which tells every window before it answers.
  calls.set.mockImplementation(async (source: string) => {
    if (source !== active) push.subscribe?.(source);
    active = source;
    await sleep(1);
    return { ok: true, active };
  });
  const choose = async () => {
    setSeatDevices([PHONE]);
    await vi.advanceTimersByTimeAsync(10);
    expect(useAutopilotControlStore.getState().inputSource).toBe('mobile-mic');
    void listenWithComputer();
    // At 9000 ms the phone still has time left of its 10,000, so the computer must stay off.
    await vi.advanceTimersByTimeAsync(9000);
    expect([calls.stopRemote.mock.calls.length, phase()]).toEqual([1, 'off']);
    // The count starts afresh, since `choose` runs twice and expects one call each time.
    calls.stopRemote.mockClear();
  };

  await choose();
  setSeatDevices([{ ...PHONE, micActive: false }]);
  await vi.advanceTimersByTimeAsync(100);
  expect(phase()).toBe('on');

  stopListening();
  await choose();
  // 9000 and 1100 ms make 10,100, just past the limit, so the silent phone is let go.
  await vi.advanceTimersByTimeAsync(1100);
  expect(phase()).toBe('on');

  // It left while this computer was offline, and the main process has not heard of that.
  stopListening();
  setSeatDevices([]);
  // Makes the phone the source though no device is present. The wait for it is then 0 ms, and 100
  // ms are enough.
  void window.inputSourceAPI.set('mobile-mic');
  void listenWithComputer();
  await vi.advanceTimersByTimeAsync(100);
  expect(phase()).toBe('on');
  expect(toasts()).toEqual([]);
});

test('a phone that was out of reach is taken again, unless something else was chosen', async () => {
  const lose = async () => {
    setSeatDevices([]);
    setSeatDevices([PHONE]);
    await vi.advanceTimersByTimeAsync(0);
    expect(isListening()).toBe(true);
    // The source goes off before the loss is told. "Off" leaves the phone wanted, and a loss
    // counts just for a wanted phone.
    push.subscribe?.('off');
    push.onPhoneLost?.(undefined);
    expect([isListening(), toasts()]).toEqual([false, ["AutoPilot can't reach the phone"]]);
  };

  await lose();
  // A new heartbeat changes the device list but not the presence, which is enough to take back a
  // lost phone.
  setSeatDevices([{ ...PHONE, lastHeartbeat: 1 }]);
  await vi.advanceTimersByTimeAsync(0);
  expect([isListening(), toasts()]).toEqual([true, []]);

  push.subscribe?.('off');
  await lose();
  await startListening();
  // `startListening` does not pass on the answer to `set`, so the news is pushed by hand. It is
  // what makes the phone unwanted.
  push.subscribe?.('local-mic');
  stopListening();
  setSeatDevices([{ ...PHONE, lastHeartbeat: 2 }]);
  await vi.advanceTimersByTimeAsync(0);
  expect(isListening()).toBe(false);
});

test('the computer listens also when the phone stopped while the operator read what that means', async () => {
  push.subscribe?.('mobile-mic');
  const choice = listenWithComputer();
  // Arrives while the consent question is still open. The source is read again after it, so no
  // phone is waited for.
  push.subscribe?.('off');
  await choice;
  await vi.advanceTimersByTimeAsync(0);
  expect(phase()).toBe('on');
});

test('nobody is listened to once the seat is left, and a phone only for its own seat', async () => {
  await startListening();
  selectSeat({ ...BOOTH, id: 'youth' });
  expect(calls.stopListening).toHaveBeenLastCalledWith('seat-left');
  await vi.advanceTimersByTimeAsync(0);
  // Two starts: the first one, and the one for the new seat of the same church.
  expect([phase(), calls.startListening.mock.calls.length]).toEqual(['on', 2]);

  // With no seat to go to, nothing starts again.
  useAccountStore.setState({ selectedSeat: null });
  await vi.advanceTimersByTimeAsync(0);
  expect(phase()).toBe('off');

  selectSeat(BOOTH);
  push.subscribe?.('mobile-mic');
  selectSeat({ ...BOOTH, id: 'youth' });
  // The `true` forces the switch, as the phone belongs to the seat just left.
  expect(calls.set).toHaveBeenLastCalledWith('off', true);
});
