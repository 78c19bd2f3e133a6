import { randomUUID } from 'node:crypto';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { z } from 'zod';
import { readJsonFileSync } from '../../utils/files/readJsonFile';
import { writeFileAtomicSync } from '../../utils/files/writeFileAtomic';

const deviceFileSchema = z.object({ deviceId: z.string().regex(/^[\w.:-]{1,256}$/) });

/** This computer's stable id, made at the first ask. A file that cannot be read is never replaced by a new id. */
export function getDeviceId(userDataPath: string): string {
  const path = join(userDataPath, 'device.json');
  if (!existsSync(path)) writeFileAtomicSync(path, JSON.stringify({ deviceId: randomUUID() }));

  const device = readJsonFileSync(path, deviceFileSchema);
  if (!device) throw new Error('The device file is damaged');
  return device.deviceId;
}
