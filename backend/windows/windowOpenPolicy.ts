import type { ShellApp } from '@shell/app';
import type { WindowOpenAnswer, WindowOpenRequest, WindowOptions } from '@shell/windows';
import { logger } from '../utils/logger';
import { type AppPagePolicy, addressProtocol, classifyWindowOpen } from './appPagePolicy';
import { createBridgedWebPreferences } from './mainWindowLoader';

const BLOCK_LOG_WINDOW_MS = 10_000;

/** Decides whether the workspace may open a window at this address, and what kind of window it becomes. */
export function answerWindowOpen(
  { url, features }: WindowOpenRequest,
  app: ShellApp,
  policy: AppPagePolicy,
): WindowOpenAnswer {
  switch (classifyWindowOpen(url, policy)) {
    case 'output':
      return allow({
        x: parseFeatureInt(features, 'left'),
        y: parseFeatureInt(features, 'top'),
        width: parseFeatureInt(features, 'width'),
        height: parseFeatureInt(features, 'height'),
        show: false,
        frame: false,
        roundedCorners: false,
        skipTaskbar: true,
        // Windows minimizes all that it can when another window is shaken.
        minimizable: false,
        // A click on the projector's screen would take the keys from the workspace.
        focusable: false,
        backgroundColor: '#000000',
        webPreferences: createBridgedWebPreferences(app),
      });
    case 'dev':
      return allow({ webPreferences: createBridgedWebPreferences(app) });
    case 'oauth':
      return allow({ webPreferences: {} });
    case 'deny':
      logger.throttle(
        'outputWindowPlacement.blockedOpen',
        BLOCK_LOG_WINDOW_MS,
        'warn',
        'Blocked window.open for an address the app does not own',
        { protocol: addressProtocol(url) },
      );
      return { action: 'deny' };
  }
}

function allow(options: WindowOptions): WindowOpenAnswer {
  return { action: 'allow', options: { ...options, fullscreenable: false } };
}

/** Signed, since a display left of or above the primary one has negative coordinates. */
function parseFeatureInt(features: string, name: string): number | undefined {
  const digits = new RegExp(`(?:^|,)${name}=(-?\\d+)`).exec(features)?.[1];
  return digits === undefined ? undefined : Number(digits);
}
