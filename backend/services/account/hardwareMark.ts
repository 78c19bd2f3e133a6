import { createHash } from 'node:crypto';
import { withTimeout } from '@shared/utils/withTimeout';
import type { SystemTools } from '../displays/systemTools';

const LIMIT_MS = 2000;

/** Each prints the id of the main board, or of the installation where only an administrator may read that. */
const SOURCES: Partial<Record<NodeJS.Platform, { command: string; args: string[]; id: RegExp }>> = {
  darwin: {
    command: '/usr/sbin/ioreg',
    args: ['-rd1', '-c', 'IOPlatformExpertDevice'],
    id: /"IOPlatformUUID" = "([\w-]+)"/,
  },
  win32: {
    command: 'reg.exe',
    args: ['query', 'HKLM\\SYSTEM\\HardwareConfig', '/v', 'LastConfig'],
    id: /LastConfig\s+REG_SZ\s+\{([\w-]+)\}/,
  },
  linux: { command: 'cat', args: ['/etc/machine-id'], id: /^(\w+)$/m },
};

/**
 * What tells this computer from another with the same files. No dock or dongle changes it, as they would a network address.
 * Null where it cannot be read.
 */
export async function readHardwareMark({ platform, run }: SystemTools): Promise<string | null> {
  const source = SOURCES[platform];
  if (!source) return null;

  const output = await withTimeout(run(source.command, source.args), LIMIT_MS).catch(() => '');
  const id = source.id.exec(output)?.[1];
  // A digest does for comparing, and gives nothing away in a problem report.
  return id ? createHash('sha256').update(id.toLowerCase()).digest('hex').slice(0, 32) : null;
}
