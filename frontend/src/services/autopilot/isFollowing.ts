import { useAutopilotControlStore } from '@/stores/autopilot/autopilotControlStore';
import { useMicrophoneStore } from '@/stores/autopilot/microphoneStore';

/** Whether the song follower can hear how far the service has come. */
export function isFollowing(): boolean {
  return useAutopilotControlStore.getState().isListening && !useMicrophoneStore.getState().isReconnecting;
}
