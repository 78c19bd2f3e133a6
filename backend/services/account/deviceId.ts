import { randomUUID } from 'node:crypto';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { errorFields } from '@shared/utils/errorName';
import { z } from 'zod';
import { readJsonFileSync } from '../../utils/files/readJsonFile';
import { writeFileAtomicSync } from '../../utils/files/writeFileAtomic';
import { createLogger } from '../../utils/logger';
import { type SystemTools, systemTools } from '../displays/systemTools';
import { readHardwareMark } from './hardwareMark';

const deviceFileSchema = z.object({
  deviceId: z.string().regex(/^[\w.:-]{1,256}$/),
  /** Of the computer that the id was made for. */
  hardwareMark: z.string().optional(),
});

const log = createLogger('DeviceId');

/**
 * This computer's stable id, made at the first ask. One that came with a copied data folder or disk image belongs to another
 * computer, which would lose its seat to this one. A file that cannot be read is never replaced by a new id.
 */
export async function getDeviceId(userDataPath: string, tools: SystemTools = systemTools): Promise<string> {
  const path = join(userDataPath, 'device.json');
  const hardwareMark = (await readHardwareMark(tools)) ?? undefined;

  // Nothing is awaited from here on, or two who ask at once would get two ids.
  const kept = existsSync(path) ? readJsonFileSync(path, deviceFileSchema) : undefined;
  if (kept === null) throw new Error('The device file is damaged');
  if (kept && (!hardwareMark || kept.hardwareMark === hardwareMark)) return kept.deviceId;

  const isCopy = kept?.hardwareMark !== undefined;
  if (isCopy) log.info('The data folder came from another computer, so this one gets an id of its own');
  const deviceId = kept && !isCopy ? kept.deviceId : randomUUID();
  try {
    writeFileAtomicSync(path, JSON.stringify({ deviceId, hardwareMark }));
  } catch (error) {
    // A new id that is not kept would be another one at the next ask.
    if (deviceId !== kept?.deviceId) throw error;
    log.warn('The hardware mark could not be added to the device id', errorFields(error));
  }
  return deviceId;
}
