import type { OutputRole } from '@shared/frames/outputRole';
import type { StreamBackgroundMode } from '@/stores/settings/settings';

/** What a video mixer keys out of the stream. */
export const STREAM_KEY_COLORS: Record<StreamBackgroundMode, string> = {
  transparent: 'transparent',
  'luma-key': '#000000',
  'chroma-key': '#00FF00',
};

/** The colour behind everything that a surface draws. */
export function roleBackgroundColor(role: OutputRole, mode: StreamBackgroundMode): string {
  return role === 'STREAM' ? STREAM_KEY_COLORS[mode] : '#000000';
}
