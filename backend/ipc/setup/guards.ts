import { errorFields } from '@shared/utils/errorName';
import { createLogger } from '../../utils/logger';
import type { BaseHandler } from '../BaseHandler';
import type { IPCRegistry } from '../IPCRegistry';

const log = createLogger('IPCSetup');

/**
 * Makes what runs one step of the set-up. A failure costs only what the step builds: the answer is then null. Once the
 * session has ended, and with it all that was open, every step rejects and logs nothing.
 */
export function createStepRunner(sessionEnd: AbortSignal) {
  return async <Built>(step: string, run: () => Built | Promise<Built>): Promise<Built | null> => {
    sessionEnd.throwIfAborted();

    try {
      const built = await run();
      sessionEnd.throwIfAborted();
      return built;
    } catch (error) {
      sessionEnd.throwIfAborted();
      log.error(`IPC setup step failed; startup continues without it: ${step}`, errorFields(error));
      return null;
    }
  };
}

/** Builds and registers one handler, so that its failure does not cost the rest of its step. */
export function registerGuarded<Handler extends BaseHandler>(
  registry: IPCRegistry,
  name: string,
  build: () => Handler,
): Handler | null {
  try {
    const handler = build();
    registry.register(handler);
    return handler;
  } catch (error) {
    log.error(`IPC handler could not start; its channels are off this launch: ${name}`, errorFields(error));
    return null;
  }
}
