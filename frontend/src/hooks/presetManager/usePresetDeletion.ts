import { sleep } from '@shared/utils/sleep';
import { useState } from 'react';
import { deletePresets } from '@/services/presetManager/presetActions';

const EXIT_MS = 250;

/** A deletion from the question, through the cards' exit, to the library. */
export function usePresetDeletion() {
  const [request, setRequest] = useState<string[] | null>(null);
  const [exitingIds, setExitingIds] = useState<string[]>([]);

  return {
    exitingIds,
    /** The presets that the operator is asked about. */
    request,
    requestDelete: setRequest,
    cancel: () => setRequest(null),
    async confirm() {
      if (!request) return;

      setRequest(null);
      setExitingIds(request);
      await sleep(EXIT_MS);
      await deletePresets(request);
      setExitingIds([]);
    },
  };
}
