/*
 * Puts a team, a listening switch and an unrelated input setting through the stores, and compares
 * the states that `watchAutopilotState` reported along the way.
 */
import { expect, test, vi } from 'vitest';
import { useAccountStore } from '@/stores/account/accountStore';
import { readTeam } from '@/stores/account/teamDocuments';
import { useAutopilotControlStore } from '@/stores/autopilot/autopilotControlStore';
import { autopilotState, watchAutopilotState } from './autopilotState';

test('a controller hears that AutoPilot can listen, and that it does', () => {
  vi.stubGlobal('appAPI', { cloudSettings: { relayUrl: 'ws://relay' } });
  const heard: string[] = [autopilotState()];
  const stop = watchAutopilotState(() => heard.push(autopilotState()));

  useAccountStore.setState({ currentTeam: readTeam('grace', {}) });
  useAutopilotControlStore.setState({ isListening: true });
  // Another field of the same store changes here, so no second 'listening' may turn up in `heard`.
  useAutopilotControlStore.setState({ inputSource: 'local-mic' });
  useAutopilotControlStore.setState({ isListening: false });
  useAccountStore.setState({ currentTeam: null });
  stop();
  expect(heard).toEqual(['unavailable', 'idle', 'listening', 'idle', 'unavailable']);
});
