/*
 * Warns when a group holds more media than suits the tier of this computer.
 */
import type { SlideV3 } from '@shared/timeline/slide';
import { deviceDetection } from '@/services/playback/budget/deviceDetection';
import { notifyWarning } from '@/stores/notifications/notify';

const LIMITS = {
  low: { media: 40, videos: 8 },
  mid: { media: 100, videos: 20 },
  high: { media: 250, videos: 50 },
};

export function warnIfLargeGroup(slides: readonly SlideV3[]): void {
  const limits = LIMITS[deviceDetection.getProfile().tier];
  const media = slides.filter((slide) => slide.kind === 'media');
  const videos = media.filter((slide) => slide.mediaType === 'video');
  // Either limit is enough to warn, and videos count towards both. On the low tier, 40 media with
  // 8 videos pass quietly, while a ninth video or a 41st item warns.
  if (media.length <= limits.media && videos.length <= limits.videos) return;

  notifyWarning('Large group', {
    id: 'large-group-load',
    description: 'Smaller groups run more smoothly on this computer.',
  });
}
