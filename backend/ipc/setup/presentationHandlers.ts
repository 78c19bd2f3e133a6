import { EngineHandler } from '../handlers/EngineHandler';
import { PresentationHandler } from '../handlers/PresentationHandler';
import { ScreenHandler } from '../handlers/ScreenHandler';
import type { IPCRegistry } from '../IPCRegistry';
import type { IpcDependencies } from './dependencies';

export function registerPresentationHandlers(registry: IPCRegistry, { shell }: IpcDependencies): void {
  registry.register(new PresentationHandler());
  registry.register(new EngineHandler(shell.windows));
  registry.register(new ScreenHandler(shell.displays));
}
