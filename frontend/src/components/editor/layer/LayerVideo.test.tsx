import { fireEvent, render } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { shape } from '@/services/editor/testing/openDesign';
import { LayerVideo } from './LayerVideo';

it('shows a still at the time asked for, once the video can be sought, and plays without one', () => {
  const node = shape('loop', { type: 'video', videoSrc: 'https://example.test/loop.mp4' });
  const onReady = vi.fn();
  const { container, rerender } = render(<LayerVideo node={node} seekTime={2} onReady={onReady} />);
  const video = container.querySelector('video') ?? expect.unreachable();
  expect(video).toMatchObject({ paused: true, currentTime: 0 });

  Object.defineProperty(video, 'readyState', { value: 1 });
  fireEvent.loadedMetadata(video);
  rerender(<LayerVideo node={node} seekTime={5} onReady={onReady} />);
  expect(video).toMatchObject({ paused: true, currentTime: 5 });
  expect(onReady).not.toHaveBeenCalled();

  fireEvent.seeked(video);
  expect(onReady).toHaveBeenCalledOnce();

  rerender(<LayerVideo node={node} />);
  expect(video.paused).toBe(false);
});
