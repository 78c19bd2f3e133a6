import { DEFAULT_MIDI_SETUP, type MidiSetup } from '@shared/midi/setup';
import { EDITOR_PREFERENCE_DEFAULTS, type EditorPreferences } from '@shared/presets/editorPreferences';
import type { TelemetryConsent } from '@shared/telemetry/envelope';
import type { ServiceTime } from '@/utils/sundayPosts/times/serviceTimes';

export type ScreenLabelPosition = 'top-left' | 'top-right' | 'bottom-left' | 'bottom-right';
export type StreamBackgroundMode = 'transparent' | 'luma-key' | 'chroma-key';
export type TimelineLayout = 'timeline' | 'grid';
export type RecordingChoice = 'keep' | 'dont_keep';

/** The operator's choices, and the record of what they accepted. All of it outlives the page. */
export interface Settings {
  audio: { selectedMicId: string | null };
  ai: { autoPresentMode: 'always-confirm' | 'confirm-uncertain' };
  screenLabels: { show: boolean; position: ScreenLabelPosition };
  stream: { backgroundMode: StreamBackgroundMode };
  timeline: { layout: TimelineLayout; wheelScrollsSideways: boolean; showNavColors: boolean };
  /** What to do with a 60 fps video; `null` asks each time. */
  media: { fpsChoice: 'keep60' | 'to30' | null };
  confidenceMonitor: {
    textScale: number;
    /** The stage display's preset for each kind of content. */
    presetMapping: Record<string, string>;
    defaultPresetId: string | null;
  };
  editorPreferences: EditorPreferences;
  midi: MidiSetup;
  tours: {
    completed: Record<string, { version: number; completedAt: number }>;
    dismissed: Record<string, number>;
  };
  hints: { dismissed: Record<string, number> };
  guides: {
    lastWhatsNewVersion: string | null;
    sampleServiceSeededAt: string | null;
    sampleServiceItemIds: string[];
    hasPresentedOnce: boolean;
  };
  telemetryConsent: { state: TelemetryConsent; decidedAt: number | null };
  legal: { acceptedTosVersion: string | null; acceptedAt: string | null; acceptedAppVersion: string | null };
  micDisclosure: { acceptedVersion: string | null; acceptedAt: string | null };
  recordingConsent: Record<
    string,
    { choice: RecordingChoice | null; promptedVersion: string; decidedAt: string | null }
  >;
  /** When the church meets, as this computer was told; `null` until then. */
  sundayPostsServiceTimes: ServiceTime[] | null;
  /** Seat settings that were changed on this computer and still wait to be pushed. */
  seatSettingsDirty: { seatId: string; keys: string[] } | null;
}

export const DEFAULT_SETTINGS: Settings = {
  audio: { selectedMicId: null },
  ai: { autoPresentMode: 'always-confirm' },
  screenLabels: { show: true, position: 'top-left' },
  stream: { backgroundMode: 'luma-key' },
  timeline: { layout: 'timeline', wheelScrollsSideways: true, showNavColors: true },
  media: { fpsChoice: null },
  confidenceMonitor: { textScale: 1, presetMapping: {}, defaultPresetId: null },
  editorPreferences: EDITOR_PREFERENCE_DEFAULTS,
  midi: DEFAULT_MIDI_SETUP,
  tours: { completed: {}, dismissed: {} },
  hints: { dismissed: {} },
  guides: {
    lastWhatsNewVersion: null,
    sampleServiceSeededAt: null,
    sampleServiceItemIds: [],
    hasPresentedOnce: false,
  },
  telemetryConsent: { state: 'pending', decidedAt: null },
  legal: { acceptedTosVersion: null, acceptedAt: null, acceptedAppVersion: null },
  micDisclosure: { acceptedVersion: null, acceptedAt: null },
  recordingConsent: {},
  sundayPostsServiceTimes: null,
  seatSettingsDirty: null,
};
