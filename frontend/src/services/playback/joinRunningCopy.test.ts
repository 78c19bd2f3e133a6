import { expect, onTestFinished, test, vi } from 'vitest';
import { fakeVideo } from '@/utils/playback/testing/fakeVideo';
import { coverUnpaintedCopies, joinRunningCopy } from './joinRunningCopy';

test('a video that no screen has painted yet holds up no slide, however quickly they follow', () => {
  // As in a browser.
  const drawImage = vi.fn((picture: HTMLVideoElement | HTMLCanvasElement) => {
    if (picture instanceof HTMLCanvasElement && picture.width === 0) throw new Error('An empty canvas');
  });
  const { getContext } = HTMLCanvasElement.prototype;
  Object.assign(HTMLCanvasElement.prototype, { getContext: () => ({ drawImage }) });

  const layer = document.createElement('div');
  document.body.append(layer);
  onTestFinished(() => {
    layer.remove();
    Object.assign(HTMLCanvasElement.prototype, { getContext });
  });
  const join = (lead: HTMLVideoElement) => {
    // The frame callback is never called, so the copy stays unpainted for the whole test.
    const video = fakeVideo({ videoWidth: 0, requestVideoFrameCallback: () => 0 });
    joinRunningCopy(video, lead);
    layer.replaceChildren(video);
    coverUnpaintedCopies(layer);
    return video;
  };

  // With a lead 0 wide there is nothing to draw, so neither copy gets a still.
  join(join(fakeVideo({ videoWidth: 0 })));
  expect(layer.querySelector('canvas')).toBeNull();

  // The second copy takes its picture from the still of the first, which `replaceChildren` has
  // already removed from the layer, as its own lead is 0 wide.
  join(join(fakeVideo()));
  expect(layer.querySelector('canvas')?.width).toBe(1920);
});
