/*
 * Registers the presentation handler, which is given `noteShow` to report through, and the engine
 * handler, which works on the shell's windows.
 */
import { EngineHandler } from '../handlers/EngineHandler';
import { PresentationHandler } from '../handlers/PresentationHandler';
import type { IPCRegistry } from '../IPCRegistry';
import type { IpcDependencies } from './dependencies';

export function registerPresentationHandlers(
  registry: IPCRegistry,
  { shell, noteShow }: IpcDependencies,
): void {
  registry.register(new PresentationHandler({ noteShow }));
  registry.register(new EngineHandler(shell.windows));
}
