/*
 * Keeps a list of audio devices up to date. `scan` runs on mount, on each `devicechange` event and
 * whenever the caller asks, and its number decides whether its answer may still be shown.
 */
import { useCallback, useEffect, useRef, useState } from 'react';
import type { AudioDevice } from '@/services/audio/audioDevices';
import { createRendererLogger } from '@/utils/logger';

export interface DeviceList {
  devices: AudioDevice[];
  status: 'loading' | 'ready' | 'failed';
}

const logger = createRendererLogger('AudioSettings');

/** Lists devices now and whenever one is plugged in or out. Only the latest scan counts. */
export function useDeviceList(list: () => Promise<AudioDevice[]>, noun: string) {
  // `list` must keep its identity between renders. A new function makes a new `scan`, whose effect
  // scans again and renders again, without end.
  const [state, setState] = useState<DeviceList>({ devices: [], status: 'loading' });
  const latestScan = useRef(0);

  const scan = useCallback(async () => {
    const thisScan = ++latestScan.current;
    // The known devices stay listed during a scan, and after a failed one.
    setState(({ devices }) => ({ devices, status: 'loading' }));

    try {
      const devices = await list();
      // If scan 1 finishes after scan 2 has begun, 1 no longer equals 2 and its answer is dropped.
      if (thisScan === latestScan.current) setState({ devices, status: 'ready' });
    } catch (error) {
      logger.error(`Failed to list ${noun}`, error);
      if (thisScan === latestScan.current) setState(({ devices }) => ({ devices, status: 'failed' }));
    }
  }, [list, noun]);

  useEffect(() => {
    void scan();
    navigator.mediaDevices.addEventListener('devicechange', scan);
    return () => navigator.mediaDevices.removeEventListener('devicechange', scan);
  }, [scan]);

  return { ...state, scan };
}
