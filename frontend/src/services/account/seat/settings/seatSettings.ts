import { withoutUndefined } from '@shared/utils/withoutUndefined';
import { z } from 'zod';
import { isShowUnderWay } from '@/services/live/show';
import { getTranslation } from '@/stores/bible/bibleStore';
import type { UnifiedState } from '@/stores/unifiedState';

/** Junk counts as unset. */
const field = <Schema extends z.ZodType>(schema: Schema) => schema.optional().catch(undefined);

/** What belongs to a seat and goes with it from computer to computer, by its names in the cloud. */
const seatSettingsSchema = z.object({
  theme: field(z.enum(['system', 'light', 'dark'])),
  bibleTranslation: field(z.string().min(1)),
  timelineLayout: field(z.enum(['timeline', 'grid'])),
  wheelScrollsSideways: field(z.boolean()),
  showNavColors: field(z.boolean()),
  showScreenLabels: field(z.boolean()),
  screenLabelPosition: field(z.enum(['top-left', 'top-right', 'bottom-left', 'bottom-right'])),
  fpsChoice: field(z.enum(['keep60', 'to30']).nullable()),
  streamBackground: field(z.enum(['transparent', 'luma-key', 'chroma-key'])),
  stageTextScale: field(z.number().min(0.5).max(3)),
});

export type SeatSettings = z.output<typeof seatSettingsSchema>;
export type SeatSettingKey = keyof SeatSettings;

export const SEAT_SETTING_KEYS = seatSettingsSchema.keyof().options;

/** Seen by an audience, so that no change from elsewhere reaches them during a show. */
const ON_SCREENS: readonly SeatSettingKey[] = ['streamBackground', 'stageTextScale'];

export function parseSeatSettings(stored: unknown): SeatSettings {
  const parsed = seatSettingsSchema.safeParse(stored);
  return parsed.success ? withoutUndefined<SeatSettings>(parsed.data) : {};
}

export function localSeatSettings({ theme, bible, settings }: UnifiedState): Required<SeatSettings> {
  const { timeline, screenLabels, media, stream, confidenceMonitor } = settings;

  return {
    theme: theme.mode,
    bibleTranslation: bible.selectedVersion,
    timelineLayout: timeline.layout,
    wheelScrollsSideways: timeline.wheelScrollsSideways,
    showNavColors: timeline.showNavColors,
    showScreenLabels: screenLabels.show,
    screenLabelPosition: screenLabels.position,
    fpsChoice: media.fpsChoice,
    streamBackground: stream.backgroundMode,
    stageTextScale: confidenceMonitor.textScale,
  };
}

export function writeSeatSettings({ theme, bible, settings }: UnifiedState, values: SeatSettings): void {
  if (values.theme) theme.setTheme(values.theme);
  if (values.bibleTranslation) bible.setSelectedVersion(values.bibleTranslation);
  if (values.fpsChoice !== undefined) settings.setMediaFpsChoice(values.fpsChoice);
  if (values.streamBackground) settings.setStreamBackgroundMode(values.streamBackground);
  if (values.stageTextScale) settings.updateConfidenceSettings({ textScale: values.stageTextScale });

  settings.setTimelineSettings(
    withoutUndefined({
      layout: values.timelineLayout,
      wheelScrollsSideways: values.wheelScrollsSideways,
      showNavColors: values.showNavColors,
    }),
  );
  settings.setScreenLabels(
    withoutUndefined({ show: values.showScreenLabels, position: values.screenLabelPosition }),
  );
}

/** Whether this computer has what the value names. Only a Bible translation may be missing. */
export function isUsableHere(key: SeatSettingKey, { bibleTranslation }: SeatSettings): boolean {
  return key !== 'bibleTranslation' || getTranslation(bibleTranslation) !== undefined;
}

export function canTakeNow(key: SeatSettingKey, values: SeatSettings): boolean {
  return isUsableHere(key, values) && !(ON_SCREENS.includes(key) && isShowUnderWay());
}
