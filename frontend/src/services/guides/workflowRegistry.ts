/*
 * Builds one lookup from key to tour or guided fix, which callers tell apart by `kind`. Tours go
 * in first under their record keys, then each fix under its own id. A fix whose id is already
 * taken throws instead of replacing the entry, and since the registry is built on import, such a
 * clash shows at load.
 */
import type { TourDefinition } from '@/utils/guides/tours';
import { WALK_THROUGH_TOURS } from '@/utils/guides/walkThroughs';
import { ADD_SONG_FIX } from './fixes/addSongFix';
import { FIX_SCREENS } from './fixes/fixScreens';
import type { GuidedFix } from './fixes/guidedFix';
import { SET_UP_SOUND } from './fixes/setUpSound';

type WorkflowEntry = { kind: 'tour'; tour: TourDefinition } | { kind: 'guided-fix'; fix: GuidedFix };

export function buildWorkflowRegistry(
  tours: Record<string, TourDefinition>,
  fixes: readonly GuidedFix[],
): ReadonlyMap<string, WorkflowEntry> {
  const registry = new Map<string, WorkflowEntry>(
    Object.entries(tours).map(([key, tour]) => [key, { kind: 'tour', tour }]),
  );
  for (const fix of fixes) {
    if (registry.has(fix.id)) throw new Error(`Workflow key registered twice: ${fix.id}`);
    registry.set(fix.id, { kind: 'guided-fix', fix });
  }
  return registry;
}

/** Everything that the assistant may start, by the key with which it asks. */
export const WORKFLOW_REGISTRY = buildWorkflowRegistry(WALK_THROUGH_TOURS, [
  FIX_SCREENS,
  ADD_SONG_FIX,
  SET_UP_SOUND,
]);
