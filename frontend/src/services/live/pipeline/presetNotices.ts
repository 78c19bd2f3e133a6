/*
 * Tells the operator when a slide's preset leaves something off the screens: text that has no area
 * for its role, or an output that ends up with nothing on it. Both notices offer to open the
 * preset in the editor. Repeats are held back by a set of reported keys for the first and by a
 * notice id for the second.
 */
import type { FrameSet } from '@shared/frames/outputFrame';
import type { SlideKind } from '@shared/timeline/slide';
import { notify } from '@/stores/notifications/notify';
import { usePresetEditorIntentStore } from '@/stores/presets/presetEditorIntentStore';
import { roleLabel } from '@/stores/screens/screenRoles';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';

const logger = createRendererLogger('Presenter');

const reportedMismatches = new Set<string>();

function openEditorAction(label: string, presetId: string) {
  return { label, onClick: () => usePresetEditorIntentStore.getState().requestOpen(presetId) };
}

/** Once for each preset and set of roles while the page runs. */
export function warnUnmatchedRoles(presetId: string, unmatchedRoles: readonly string[]): void {
  // Sorting makes the order of the roles irrelevant: preset p with roles b and a gives p:a,b, just
  // as with a and b.
  const key = `${presetId}:${unmatchedRoles.toSorted().join(',')}`;
  if (unmatchedRoles.length === 0 || reportedMismatches.has(key)) return;

  reportedMismatches.add(key);
  notify.warning("Some text won't show on screen", {
    description: 'The preset for this slide has no text area for it. Edit the preset to add one.',
    sticky: true,
    action: openEditorAction('Edit preset', presetId),
  });
}

export function warnEmptyOutputs({ MAIN, STREAM }: FrameSet, kind: SlideKind): void {
  const { registeredLocalOutputs } = useUnifiedStore.getState().outputs;

  for (const frame of [MAIN, STREAM]) {
    // Passes over frames that have no preset, that have nodes, or whose output is not registered
    // on this computer.
    if (!frame?.presetId || frame.nodes?.length || !registeredLocalOutputs.has(frame.output)) continue;

    const { output, presetId } = frame;
    logger.warn('Output has no content for this preset', { output, presetId, kind });
    notify.warning(`${roleLabel(output)} has nothing on it`, {
      // Notices wait while the show is live; one id keeps a whole song from queueing one for each slide.
      id: `empty-output-${presetId}-${output}`,
      description: 'This preset has no text or shapes for that screen. Open the editor to add some.',
      action: openEditorAction('Open the editor', presetId),
    });
  }
}
