/*
 * Builds the `bible` branch of the unified store: the selected translation's code and the pinned
 * codes, both changed through one patcher bound to that branch.
 */
import { DEFAULT_BIBLE_CODE } from '@shared/bible/translation';
import { slicePatcher } from '../slicePatcher';
import type { SetState } from '../unifiedState';

export interface BibleSlice {
  bible: {
    /** The code of the translation that the operator works in. */
    selectedVersion: string;
    /** The online translations that lists begin with. */
    pinnedVersions: string[];
    setSelectedVersion(code: string): void;
    togglePinnedVersion(code: string): void;
  };
}

export function createBibleSlice(set: SetState): BibleSlice {
  const patch = slicePatcher(set, 'bible');

  return {
    bible: {
      selectedVersion: DEFAULT_BIBLE_CODE,
      pinnedVersions: [],
      setSelectedVersion: (selectedVersion) => patch({ selectedVersion }),
      // Codes are compared exactly. With A and B pinned, toggling A leaves B; toggling A again
      // gives B, A, since a new pin goes last.
      togglePinnedVersion: (code) =>
        patch(({ pinnedVersions }) => ({
          pinnedVersions: pinnedVersions.includes(code)
            ? pinnedVersions.filter((pinned) => pinned !== code)
            : [...pinnedVersions, code],
        })),
    },
  };
}
