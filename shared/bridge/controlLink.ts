/*
 * Carries remote control between the main process and the page. A command arrives through
 * `onCommand`, and since `sendResult` is one-way, `requestId` is what ties the answer to its
 * command. The calls that read or change the settings answer with a full `ControlLinkStatus`, the
 * same type that `onStatus` pushes.
 */
import { z } from 'zod';
import type { ControlAction, ControlResult, StateFrame } from '../controlLink/protocol';
import type { ControlLinkStatus } from '../controlLink/status';
import { invoke, push, recordOf, send } from './contract';

export interface ControlLinkRequest {
  requestId: string;
  action: ControlAction;
  /** By then the controller has been told "not ready", so the page must no longer run it. */
  deadline: number;
}

export interface ControlLinkAnswer {
  requestId: string;
  result: ControlResult;
}

/**
 * The compiler does not tie `Value` to `type`, so a caller must name the same type in both, as in
 * `argument<boolean>('enabled', 'boolean')`.
 */
const argument = <Value>(name: string, type: 'boolean' | 'string') =>
  z.custom<Value>((value) => typeof value === type, `Control link: ${name} must be a ${type}`);

const change = <Value>(name: string, value: z.ZodCustom<Value, Value>) =>
  invoke(name, value).returns<ControlLinkStatus>();

export const controlLinkChannels = {
  getStatus: invoke('control-link:get-status').returns<ControlLinkStatus>(),
  setEnabled: change('control-link:set-enabled', argument<boolean>('enabled', 'boolean')),
  setNetworkAllowed: change('control-link:set-network-allowed', argument<boolean>('allowed', 'boolean')),
  startPairing: invoke('control-link:start-pairing').returns<ControlLinkStatus>(),
  stopPairing: invoke('control-link:stop-pairing').returns<ControlLinkStatus>(),
  removeDevice: change('control-link:remove-device', argument<string>('clientId', 'string')),
  sendResult: send('control-link:result', recordOf<ControlLinkAnswer>()),
  sendState: send('control-link:state', recordOf<StateFrame>()),
  onCommand: push<ControlLinkRequest>('control-link:command'),
  onStatus: push<ControlLinkStatus>('control-link:status'),
};
