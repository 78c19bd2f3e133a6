import { seatTransitionsSchema } from '@cloud/seats';
import type { SlotKind } from '@shared/presets/builtIn/builtInIds';
import { canBeDefaultFor, readDefaultSlot, sharedPresetId } from '@shared/presets/library/effectivePreset';
import { isRecord } from '@shared/utils/isRecord';
import { withoutUndefined } from '@shared/utils/withoutUndefined';
import { z } from 'zod';
import type { CloudFields } from '@/services/cloud/CloudDb';
import { isShowUnderWay } from '@/services/live/show';
import { getTranslation } from '@/stores/bible/bibleStore';
import { transitionChoiceOf, useTransitionsStore } from '@/stores/live/transitionsStore';
import { usePresetStore } from '@/stores/presets/presetStore';
import { useUnifiedStore } from '@/stores/unifiedStore';

/** Junk counts as unset. */
const field = <Schema extends z.ZodType>(schema: Schema) => schema.optional().catch(undefined);
const presetId = field(z.string().min(1));

/**
 * What belongs to a seat and goes with it from computer to computer, by its names in the cloud. What suits one computer's
 * screen, mouse or operator, such as the theme and the layout, stays there.
 */
const seatSettingsSchema = z.object({
  bibleTranslation: field(z.string().min(1)),
  songDesign: presetId,
  slideDesign: presetId,
  scriptureDesign: presetId,
  showScreenLabels: field(z.boolean()),
  screenLabelPosition: field(z.enum(['top-left', 'top-right', 'bottom-left', 'bottom-right'])),
  fpsChoice: field(z.enum(['keep60', 'to30']).nullable()),
  streamBackground: field(z.enum(['transparent', 'luma-key', 'chroma-key'])),
  stageTextScale: field(z.number().min(0.5).max(3)),
  /** It has a field of its own in the seat's document, and an address of its own to save it. */
  transitions: field(
    seatTransitionsSchema.transform(({ linked, ...lengths }) => ({ ...lengths, transitionsLinked: linked })),
  ),
});

export type SeatSettings = z.output<typeof seatSettingsSchema>;
export type SeatSettingKey = keyof SeatSettings;

export const SEAT_SETTING_KEYS = seatSettingsSchema.keyof().options;

/** The kind of content that each default design is for. */
const DESIGN_KINDS: Partial<Record<SeatSettingKey, SlotKind>> = {
  songDesign: 'song',
  slideDesign: 'slide',
  scriptureDesign: 'scripture',
};

export function isSameSetting(key: SeatSettingKey, a: SeatSettings, b: SeatSettings): boolean {
  return JSON.stringify(a[key]) === JSON.stringify(b[key]);
}

/** Those of a seat's document. */
export function parseSeatSettings({ seatSettings, transitions }: CloudFields): SeatSettings {
  const values = isRecord(seatSettings) && isRecord(seatSettings.values) ? seatSettings.values : {};
  return withoutUndefined<SeatSettings>(seatSettingsSchema.parse({ ...values, transitions }));
}

export function localSeatSettings(): SeatSettings {
  const { bible, settings } = useUnifiedStore.getState();
  const presets = usePresetStore.getState();
  const designFor = (kind: SlotKind) =>
    sharedPresetId(presets.catalog, readDefaultSlot(presets, kind)) ?? undefined;

  return {
    bibleTranslation: bible.selectedVersion,
    songDesign: designFor('song'),
    slideDesign: designFor('slide'),
    scriptureDesign: designFor('scripture'),
    showScreenLabels: settings.screenLabels.show,
    screenLabelPosition: settings.screenLabels.position,
    fpsChoice: settings.media.fpsChoice,
    streamBackground: settings.stream.backgroundMode,
    stageTextScale: settings.confidenceMonitor.textScale,
    transitions: transitionChoiceOf(useTransitionsStore.getState()),
  };
}

export function writeSeatSettings(values: SeatSettings): void {
  const { bible, settings } = useUnifiedStore.getState();
  const presets = usePresetStore.getState();

  if (values.bibleTranslation) bible.setSelectedVersion(values.bibleTranslation);
  if (values.songDesign) presets.setSongDefaultPresetId(values.songDesign);
  if (values.slideDesign) presets.setSlideDefaultPresetId(values.slideDesign);
  if (values.scriptureDesign) presets.setScripturePresetId(values.scriptureDesign);
  if (values.fpsChoice !== undefined) settings.setMediaFpsChoice(values.fpsChoice);
  if (values.streamBackground) settings.setStreamBackgroundMode(values.streamBackground);
  if (values.stageTextScale) settings.updateConfidenceSettings({ textScale: values.stageTextScale });
  if (values.transitions) useTransitionsStore.getState().applyFromCloud(values.transitions);

  settings.setScreenLabels(
    withoutUndefined({ show: values.showScreenLabels, position: values.screenLabelPosition }),
  );
}

/** Whether this computer has what the value names. Only a Bible translation or a design may be missing. */
export function isUsableHere(key: SeatSettingKey, values: SeatSettings): boolean {
  const kind = DESIGN_KINDS[key];
  if (kind) return canBeDefaultFor(usePresetStore.getState().catalog, String(values[key]), kind);
  return key !== 'bibleTranslation' || getTranslation(values.bibleTranslation) !== undefined;
}

/** Nothing that comes from elsewhere changes how this computer works in the middle of a show. */
export function canTakeNow(key: SeatSettingKey, values: SeatSettings): boolean {
  return isUsableHere(key, values) && !isShowUnderWay();
}
