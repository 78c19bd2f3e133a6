import { afterEach, expect, test } from 'vitest';
import { leaveFailedSpeaker, routeSound } from '@/services/playback/soundRouting';
import { savedSpeakerId, switchSpeaker } from './switchSpeaker';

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

  expect(await switchSpeaker('booth', videos)).toMatch(/Couldn't switch/);
  expect([videos[0]?.dataset.speaker, savedSpeakerId()]).toEqual([back, previous]);
});

test('the operator is asked to choose again when a video will not go back', async () => {
  expect(await switchSpeaker('booth', [video(''), video('booth')])).toMatch(/Choose your speaker again/);
});

test('after a speaker has failed, the next videos go to the one that is chosen instead', async () => {
  leaveFailedSpeaker();
  expect(await switchSpeaker('booth', [])).toBeNull();

  const next = video();
  await routeSound(next);
  expect(next.dataset.speaker).toBe('booth');
});
