import { systemTools } from '../../services/displays/systemTools';
import { ScreenHandler } from '../handlers/ScreenHandler';
import type { IPCRegistry } from '../IPCRegistry';
import type { IpcDependencies } from './dependencies';

export function registerScreenHandlers(registry: IPCRegistry, deps: IpcDependencies): void {
  const handler = new ScreenHandler(deps, systemTools);
  registry.register(handler);
  deps.onQuit('display monitor', () => handler.cleanup());

  // Last, so that screens can still be scanned by hand if the monitor cannot start.
  handler.startDisplayMonitor();
}
