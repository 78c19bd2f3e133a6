import type { FollowerManual } from '@cloud/autopilot/clientFrames';
import type { FollowerContextBody } from '@cloud/autopilot/context';
import type { HashKey } from '../codes/encodeContext';

/**
 * What the operator's actions tell the relay, whichever microphone it listens to. Nothing waits for a connection. Where
 * there is an answer, it tells whether the frame went out.
 */
export interface RelayUplink {
  recordNavigation(book: string, chapter: number, verse?: number): void;
  sendVerseConfirmResolve(promptId: string, decision: 'confirm' | 'deny'): void;
  sendSessionAliveAck(promptId: string): void;
  /** Tells what is on the screens, if that has changed. */
  syncLiveItem(): void;
  /** That of the open session, where the program made it. */
  getHashKey(): HashKey | null;
  sendFollowerContext(body: FollowerContextBody): boolean;
  sendFollowerManual(body: FollowerManual): boolean;
  sendFollowerStop(): boolean;
}
