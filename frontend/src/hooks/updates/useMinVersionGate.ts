/*
 * Asks the bridge for the gate at once, every minute, and again whenever the remote config
 * changes. The result is null until a first answer comes, and a failed call leaves the last one
 * standing.
 */
import type { MinVersionGate } from '@shared/bridge/remoteConfig';
import { errorFields } from '@shared/utils/errorName';
import { useEffect, useState } from 'react';
import { useRemoteConfigStore } from '@/stores/remoteConfig/remoteConfigStore';
import { createRendererLogger } from '@/utils/logger';

const POLL_INTERVAL_MS = 60_000;

const logger = createRendererLogger('useMinVersionGate');

/** Whether this version may still be used. A question that fails changes nothing, and is asked again. */
export function useMinVersionGate(): MinVersionGate | null {
  const [gate, setGate] = useState<MinVersionGate | null>(null);
  const config = useRemoteConfigStore((state) => state.config);

  useEffect(() => {
    // Keeps an answer that arrives after unmounting, or after a newer config, from being stored.
    let isOver = false;

    async function ask(): Promise<void> {
      try {
        const answer = await window.appAPI.remoteConfig.getMinVersionGate();
        // Each answer may be a new object; keeping the old one when the contents match avoids a
        // render every minute.
        if (!isOver) setGate((last) => (JSON.stringify(last) === JSON.stringify(answer) ? last : answer));
      } catch (error) {
        logger.debug('min-version-gate poll failed; keeping prior verdict', errorFields(error));
      }
    }

    void ask();
    const timer = setInterval(ask, POLL_INTERVAL_MS);
    return () => {
      isOver = true;
      clearInterval(timer);
    };
  }, [config]);

  return gate;
}
