/*
 * Renders a media slide whose library item exists in the store while its file does not, and
 * expects the picture to report the loss.
 */
import type { MediaItem } from '@shared/media/mediaItem';
import { MEDIA_PASSTHROUGH_PRESET_ID, type SlideV3 } from '@shared/timeline/slide';
import { render, screen } from '@testing-library/react';
import { test, vi } from 'vitest';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { SlidePicture } from './SlidePicture';

const relPath = 'media-library/lake/original.jpg';
const LAKE: MediaItem = { id: 'lake', type: 'photo', name: 'Lake.jpg', ext: 'jpg', relPath, addedAt: 1 };
const SLIDE: SlideV3 = {
  id: 'slide',
  kind: 'media',
  presetId: MEDIA_PASSTHROUGH_PRESET_ID,
  mediaType: 'photo',
  relPath,
};

test('a photo whose file is lost says so, though the library was never looked at', async () => {
  vi.useFakeTimers({ shouldAdvanceTime: true });
  // Each check for a file answers no.
  vi.stubGlobal('mediaAPI', { checkFileExists: async () => false });
  useUnifiedStore.getState().media.addMedia(LAKE);

  render(<SlidePicture slide={SLIDE} />);
  // Runs the timers due within five seconds, along with the promises they start. getByText throws
  // until the text appears, so waitFor acts as the assertion.
  await vi.advanceTimersByTimeAsync(5000);
  await vi.waitFor(() => screen.getByText('File not found'));
});
