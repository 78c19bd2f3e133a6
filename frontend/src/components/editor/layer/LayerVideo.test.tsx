/*
 * Checks how a layer video seeks, plays and finds its file. The DOM events that a browser would
 * send while loading and seeking are fired by hand, so each test decides when the video moves on.
 */
import { act, fireEvent, render } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { shape } from '@/services/editor/testing/openDesign';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { LayerVideo } from './LayerVideo';

it('shows a still at the time asked for, once the video can be sought, and plays without one', () => {
  const node = shape('loop', { type: 'video', videoSrc: 'https://example.test/loop.mp4' });
  const onReady = vi.fn();
  const { container, rerender } = render(<LayerVideo node={node} seekTime={2} onReady={onReady} />);
  const video = container.querySelector('video') ?? expect.unreachable();
  // The seek to 2 is still waiting, since nothing can be sought before the metadata is there.
  expect(video).toMatchObject({ paused: true, currentTime: 0 });

  // 1 means that the metadata has loaded. `LayerVideo` does not seek while this is 0.
  Object.defineProperty(video, 'readyState', { value: 1 });
  fireEvent.loadedMetadata(video);
  rerender(<LayerVideo node={node} seekTime={5} onReady={onReady} />);
  expect(video).toMatchObject({ paused: true, currentTime: 5 });
  // Setting the time only starts a seek. Readiness is reported when `seeked` arrives.
  expect(onReady).not.toHaveBeenCalled();

  fireEvent.seeked(video);
  expect(onReady).toHaveBeenCalledOnce();

  // Without a seek time `isPlaying` defaults to true.
  rerender(<LayerVideo node={node} />);
  expect(video.paused).toBe(false);
});

it('plays a video that has been converted since the design took it, also while the design is open', () => {
  const relPath = 'media-library/phone/original.mov';
  const { addMedia, updateMedia } = useUnifiedStore.getState().media;
  addMedia({ id: 'phone', type: 'video', name: 'IMG_1.MOV', ext: 'mov', relPath, addedAt: 1 });

  const { container } = render(<LayerVideo node={shape('loop', { type: 'video', videoSrc: relPath })} />);
  const video = container.querySelector('video');
  expect(video?.src).toBe(`media://${relPath}`);

  // No rerender follows: the node still names the .mov, and the store subscription alone must
  // bring the new address.
  act(() => updateMedia('phone', { relPath: 'media-library/phone/original.mp4' }));
  expect(video).toMatchObject({ src: 'media://media-library/phone/original.mp4', paused: false });
});
