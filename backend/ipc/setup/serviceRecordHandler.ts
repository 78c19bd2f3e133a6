/*
 * Registers the handler for service records, which are stored in a folder of the user data.
 */
import { randomUUID } from 'node:crypto';
import { join } from 'node:path';
import { ServiceRecordStore } from '@backend/services/serviceRecord/ServiceRecordStore';
import { ServiceRecordHandler } from '../handlers/ServiceRecordHandler';
import type { IPCRegistry } from '../IPCRegistry';
import type { IpcDependencies } from './dependencies';

export function registerServiceRecordHandler(registry: IPCRegistry, { paths }: IpcDependencies): void {
  const store = new ServiceRecordStore({
    dir: join(paths.userData, 'service-records'),
    launchId: randomUUID(),
  });
  registry.register(new ServiceRecordHandler(store));
}
