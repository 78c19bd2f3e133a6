/*
 * Tracks whether the microphone may be used. It first queries the browser's permission, then
 * follows its changes, and `requestPermission` lets the operator be asked.
 */
import { useCallback, useEffect, useState } from 'react';
import { requestMicrophoneAccess } from '@/services/audio/audioDevices';
import { microphoneErrorKind } from '@/services/audio/microphone';
import { createRendererLogger } from '@/utils/logger';

const logger = createRendererLogger('MicrophoneTest');

export function useMicrophonePermission() {
  const [permission, setPermission] = useState<PermissionState | 'checking' | 'asking'>('checking');

  const requestPermission = useCallback(async () => {
    setPermission('asking');
    try {
      await requestMicrophoneAccess();
      setPermission('granted');
    } catch (error) {
      logger.warn('Microphone access not allowed');
      // Only a blocked microphone counts as denied. After any other failure, asking again is still
      // possible.
      setPermission(microphoneErrorKind(error) === 'blocked' ? 'denied' : 'prompt');
    }
  }, []);

  useEffect(() => {
    const listening = new AbortController();

    navigator.permissions.query({ name: 'microphone' }).then((status) => {
      setPermission(status.state);
      // The controller itself serves as the options object, because it has a `signal` property. If
      // the component is gone before the query answers, the signal is already aborted and no
      // listener is added. Should the query fail, access is requested directly.
      status.addEventListener('change', () => setPermission(status.state), listening);
    }, requestPermission);

    return () => listening.abort();
  }, [requestPermission]);

  return { permission, requestPermission };
}
