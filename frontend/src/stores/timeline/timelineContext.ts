import type { GroupV3 } from '@shared/timeline/group';
import type { TimelineV3 } from '@shared/timeline/timeline';
import { createRendererLogger } from '@/utils/logger';
import { type PatchSlice, slicePatcher } from '../slicePatcher';
import type { GetState, SetState } from '../unifiedState';

export const log = createRendererLogger('TimelineCrudSlice');

export interface TimelineFields extends TimelineV3 {
  /** Something was inserted, or a saved timeline was loaded. */
  initialized: boolean;
  /** Raised while the saved timeline loads; `replaceTimeline` lowers it. */
  isHydrating: boolean;
  /** Scripture slides whose omitted text is being fetched again. */
  rehydration: { pending: readonly string[]; failed: readonly string[] };
  /** Goes up with every change that can be undone. */
  _version: number;
  newlyCreatedGroupIds: ReadonlySet<string>;
}

/** What the slice's action groups share. */
export interface TimelineContext {
  get: GetState;
  /** The timeline as it is now. Read it again after every wait. */
  current(): TimelineFields;
  /** A change that is no undo step. */
  patch: PatchSlice<TimelineFields>;
  /** A change that is one. */
  commit(change: Partial<TimelineFields>): void;
  /** True, with a warning, while the saved timeline loads. */
  isBlocked(action: string): boolean;
  /** Warns when there is no such group. */
  findGroup(groupId: string, action: string): GroupV3 | undefined;
}

export function createTimelineContext(set: SetState, get: GetState): TimelineContext {
  const patch = slicePatcher(set, 'timeline');
  const current = () => get().timeline;

  return {
    get,
    current,
    patch,
    commit: (change) => patch(({ _version }) => ({ ...change, _version: _version + 1 })),

    isBlocked(action) {
      if (current().isHydrating) log.warn(`[MUTATION BLOCKED] ${action} called during hydration`);
      return current().isHydrating;
    },

    findGroup(groupId, action) {
      const group = current().groups.get(groupId);
      if (!group) log.warn(`${action}: Group "${groupId}" not found`);
      return group;
    },
  };
}
