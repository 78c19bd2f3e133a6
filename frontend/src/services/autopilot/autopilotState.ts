import type { ShowState } from '@shared/controlLink/protocol';

export function autopilotState(): ShowState['autopilot'] {
  return 'unavailable';
}
