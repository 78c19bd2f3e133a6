/*
 * Declares the MIDI channels: opening and closing a port are requests with an answer, while
 * outgoing numbers use `send`, which declares no reply to wait for.
 */
import { z } from 'zod';
import type { MidiPlatformInfo, OwnPortOpening } from '../midi/ownPort';
import { invoke, push, send } from './contract';

export const midiChannels = {
  getPlatformInfo: invoke('midi:get-platform-info').returns<MidiPlatformInfo>(),
  openOwnPort: invoke('midi:open-own-port').returns<OwnPortOpening>(),
  closeOwnPort: invoke('midi:close-own-port').returns(),
  sendOwnPort: send('midi:send-own-port', z.array(z.number())),
  onOwnPortMessage: push<number[]>('midi:own-port-message'),
  onSystemWake: push('midi:system-wake'),
};
