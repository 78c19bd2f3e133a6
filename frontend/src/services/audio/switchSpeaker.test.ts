/*
 * Holds the speaker switch to all or nothing over several videos, then follows the choice into the
 * sound routing and its notices. `video` makes an element that notes its speaker in
 * `dataset.speaker` and throws for one chosen id, so a test decides who refuses and reads where
 * each one went.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { leaveFailedSpeaker, routeSound } from '@/services/playback/soundRouting';
import { useNotificationStore } from '@/stores/notifications/notificationStore';
import { useDisplaysStore } from '@/stores/screens/displayOutputStore';
import { normalizeDisplay } from '@/stores/screens/outputRecords';
import { savedSpeakerId, switchSpeaker } from './switchSpeaker';

// The choice is kept in localStorage and would otherwise count as the previous speaker of the next
// test.
afterEach(() => localStorage.clear());

function video(refuses?: string) {
  const element = document.createElement('video');
  element.setSinkId = async (id) => {
    if (id === refuses) throw new Error('gone');
    element.dataset.speaker = id;
  };
  return element;
}

test.each([
  { previous: null, back: '' },
  { previous: 'hall', back: 'hall' },
])('when one video refuses a speaker, all stay on $previous', async ({ previous, back }) => {
  const videos = [video(), video('booth')];
  if (previous) expect(await switchSpeaker(previous, videos)).toBeNull();

  // The first video accepts `booth` before the refusal of the second is dealt with, so it has to
  // be brought back. With nothing saved earlier that is a reset, otherwise a return to `hall`.
  expect(await switchSpeaker('booth', videos)).toMatch(/Couldn't switch/);
  expect([videos[0]?.dataset.speaker, savedSpeakerId()]).toEqual([back, previous]);
});

test('the operator is asked to choose again when a video will not go back', async () => {
  // The first video takes `booth` but refuses the way back, so the rollback fails as well.
  expect(await switchSpeaker('booth', [video(''), video('booth')])).toMatch(/Choose your speaker again/);
});

test('after a speaker has failed, the next videos go to the one that is chosen instead', async () => {
  leaveFailedSpeaker();
  // Without elements nothing can refuse, so the switch succeeds and the new speaker is trusted
  // again.
  expect(await switchSpeaker('booth', [])).toBeNull();

  const next = video();
  await routeSound(next);
  expect(next.dataset.speaker).toBe('booth');
});

test('says once where the sound is when the chosen speaker is gone, but only where a screen plays it', async () => {
  // `booth` is listed and `hall` is not, which tells a speaker that merely refuses from one that
  // is gone.
  const speakers = ['default', 'booth'].map((deviceId) => ({ kind: 'audiooutput', deviceId, label: '' }));
  vi.stubGlobal('navigator', { mediaDevices: { enumerateDevices: async () => speakers } });
  const playAndClose = async (refuses: string) => {
    await routeSound(video(refuses));
    const { toasts, removeToast } = useNotificationStore.getState();
    // Cleared after each round, so the count covers only the notices of that round.
    for (const { id } of toasts) removeToast(id);
    return toasts.length;
  };

  await switchSpeaker('hall', []);
  const withoutScreen = await playAndClose('hall');
  useDisplaysStore.setState({ displays: [normalizeDisplay({ id: 2 })] });
  useDisplaysStore.getState().assignDisplay(2, 'MAIN');
  // Evaluated from left to right: the failure without a screen has not used up the notice, the
  // first one with a screen shows it, and the repeat stays quiet.
  expect([withoutScreen, await playAndClose('hall'), await playAndClose('hall')]).toEqual([0, 1, 0]);

  await switchSpeaker('booth', []);
  expect(await playAndClose('booth')).toBe(0);
});
