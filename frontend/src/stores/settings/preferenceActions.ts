/*
 * Builds the setters for the operator's preferences, each of which hands its change to the shared
 * `patch`. That merge is shallow: a top-level field that is passed replaces the old one whole.
 * Groups with several fields therefore go through `mergeInto`, while the others are written
 * outright.
 */
import type { MidiSetup } from '@shared/midi/setup';
import { midiSetupFitsLimits } from '@shared/midi/storedForm';
import type { EditorPreferences } from '@shared/presets/editorPreferences';
import { parseServiceTimes, type ServiceTime } from '@/utils/sundayPosts/times/serviceTimes';
import type { PatchSlice } from '../slicePatcher';
import { DEFAULT_SETTINGS, type Settings, type StreamBackgroundMode } from './settings';

type Group = 'ai' | 'timeline' | 'screenLabels' | 'confidenceMonitor';

export function createPreferenceActions(patch: PatchSlice<Settings>) {
  // Spreads the group as it is now under the new fields, so `setScreenLabels({ show: false })`
  // keeps `position`. Without the spread, the shallow merge in `patch` would drop it.
  const mergeInto =
    <Name extends Group>(group: Name) =>
    (fields: Partial<Settings[Name]>) =>
      patch((settings) => ({ [group]: { ...settings[group], ...fields } }));

  return {
    updateAISettings: mergeInto('ai'),
    setTimelineSettings: mergeInto('timeline'),
    setScreenLabels: mergeInto('screenLabels'),
    updateConfidenceSettings: mergeInto('confidenceMonitor'),
    setMediaFpsChoice: (fpsChoice: Settings['media']['fpsChoice']) => patch({ media: { fpsChoice } }),
    setStreamBackgroundMode: (backgroundMode: StreamBackgroundMode) => patch({ stream: { backgroundMode } }),
    setSelectedMicId: (selectedMicId: string | null) => patch({ audio: { selectedMicId } }),
    setSundayPostsServiceTimes: (times: readonly ServiceTime[] | null) =>
      patch({ sundayPostsServiceTimes: parseServiceTimes(times) }),
    setEditorPreferences: (editorPreferences: EditorPreferences) => patch({ editorPreferences }),

    /** Answers false, and changes nothing, for a setup that is too large to keep. */
    setMidiSetup(midi: MidiSetup): boolean {
      if (!midiSetupFitsLimits(midi)) return false;

      patch({ midi });
      return true;
    },

    // Leaves microphone, AI, MIDI and editor preferences alone. Of the confidence monitor only
    // `textScale` returns to 1, so its preset choices survive.
    resetSettingsToDefaults() {
      const { screenLabels, stream, timeline, media } = DEFAULT_SETTINGS;

      patch(({ confidenceMonitor }) => ({
        screenLabels,
        stream,
        timeline,
        media,
        confidenceMonitor: { ...confidenceMonitor, textScale: 1 },
      }));
    },
  };
}
