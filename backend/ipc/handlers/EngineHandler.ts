/*
 * Lets the main window publish frames, which go on to all open windows through
 * publishFrameToEngine.
 */
import { engineChannels } from '@shared/bridge/presentation';
import type { ShellWindows } from '@shell/windows';
import { publishFrameToEngine } from '../../engineFeed/publishFrameToEngine';
import { BaseHandler } from '../BaseHandler';
import { MAIN_WINDOW_ONLY } from '../handlerEntry';

export class EngineHandler extends BaseHandler {
  /**
   * The base class merges this into each entry, so both channels refuse other windows.
   */
  protected override readonly options = MAIN_WINDOW_ONLY;

  constructor(private readonly windows: ShellWindows) {
    super();
  }

  getName() {
    return 'EngineHandler';
  }

  getHandlers() {
    // The publisher returns a complete result record, so it is not wrapped in success again. The
    // window list is read on each call and includes windows opened since.
    return [
      this.wrapHandler(engineChannels.publishFrame, (_event, frame) =>
        publishFrameToEngine(frame, this.windows.getAll()),
      ),
      // The main process keeps no frames: a reader waits for the next one.
      this.handle(engineChannels.getCurrentFrame, () => null),
    ];
  }
}
