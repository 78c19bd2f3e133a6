import { z } from 'zod';
import type { DisplayInfo } from '../screens/displayInfo';
import type { RenderQualityLevel } from '../screens/renderQuality';
import { invoke, push, send } from './contract';

const testNumberMode = z.enum(['corners', 'large', 'subtle']);

export type TestNumberMode = z.infer<typeof testNumberMode>;

export const screenChannels = {
  /** In arrangement order. A scan that fails rejects: an empty list would read as "all unplugged". */
  getDisplays: invoke('screens:getDisplays').returns<DisplayInfo[]>(),
  /** On one display, or without an id on all of them. */
  showTestNumbers: invoke(
    'screens:showTestNumbers',
    testNumberMode.catch('corners'),
    z.number().nullish(),
  ).returns<boolean>(),
  hideTestNumbers: invoke('screens:hideTestNumbers').returns<true>(),
  getSeparateSpaces: invoke('screens:getSeparateSpaces').returns<boolean>(),
  getMirroring: invoke('screens:getMirroring').returns<boolean>(),
  /** For one display, or without an id the default. The handler checks both, and answers false to bad ones. */
  setOutputRenderQuality: invoke(
    'screens:setOutputRenderQuality',
    z.custom<RenderQualityLevel>(),
    z.custom<number>().optional(),
  ).returns<boolean>(),
  /** Once per page load: every output window that this page wants has been opened. */
  reportOutputsReconnected: send('screens:outputs-reconnected'),

  onNewDisplayDetected: push<{ display: DisplayInfo }>('screens:newDisplayDetected'),
  onDisplayRemoved: push<{ displayId: number }>('screens:displayRemoved'),
  /** A display has moved or changed its mode. */
  onDisplayRestored: push<{ display: DisplayInfo }>('screens:displayRestored'),
  /** The operating system has told more about the screens than the last list knew. */
  onNamesChanged: push('screens:namesChanged'),
  onStatusUpdate: push<{ action: string }>('screens:statusUpdate'),
};
