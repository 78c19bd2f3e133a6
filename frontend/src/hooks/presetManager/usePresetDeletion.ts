import { sleep } from '@shared/utils/sleep';
import { useState } from 'react';
import { useLastDefined } from '@/components/ui';
import { deletePresets } from '@/services/presetManager/presetActions';

const EXIT_MS = 250;

/** A deletion from the question, through the cards' exit, to the library. */
export function usePresetDeletion() {
  const [request, setRequest] = useState<string[] | null>(null);
  const [exitingIds, setExitingIds] = useState<string[]>([]);

  return {
    exitingIds,
    isAsking: request !== null,
    /** Of the last request, so that the question keeps its words as it closes. */
    count: useLastDefined(request)?.length,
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
