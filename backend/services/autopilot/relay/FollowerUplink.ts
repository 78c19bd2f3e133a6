import type { ClientFrame, FollowerManual } from '@cloud/autopilot/clientFrames';
import type { FollowerContextBody } from '@cloud/autopilot/context';
import { FOLLOWER_FORMAT_VERSION } from '@cloud/autopilot/protocol';

/** The song follower's frames to one session of the relay, none of which goes out before the relay has asked. */
export class FollowerUplink {
  isAsked = false;

  constructor(private readonly send: (frame: ClientFrame) => boolean) {}

  /** Every answer here tells whether the frame went out. */
  sendContext(body: FollowerContextBody): boolean {
    return this.sendIfAsked({
      ...body,
      type: 'follower_context',
      followerFormatVersion: FOLLOWER_FORMAT_VERSION,
    });
  }

  sendManual(body: FollowerManual): boolean {
    return this.sendIfAsked({ ...body, type: 'follower_manual' });
  }

  sendStop(): boolean {
    return this.sendIfAsked({ type: 'follower_stop' });
  }

  private sendIfAsked(frame: ClientFrame): boolean {
    return this.isAsked && this.send(frame);
  }
}
