import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { errorCode } from '@shared/utils/errorName';
import { isRecord } from '@shared/utils/isRecord';
import { writeFileAtomicSync } from './files/writeFileAtomic';

/** The main process's settings document. The owner of a key checks what it reads back. */
export interface SettingsStore {
  get(key: string): unknown;
  /** The value is on disk when this returns. */
  set(key: string, value: unknown): void;
}

/** A damaged document counts as empty. One that cannot be read throws, since a later save would replace it. */
function readSettings(path: string): Record<string, unknown> {
  let text: string;
  try {
    text = readFileSync(path, 'utf8');
  } catch (error) {
    if (errorCode(error) === 'ENOENT') return {};
    throw error;
  }

  try {
    const settings: unknown = JSON.parse(text);
    return isRecord(settings) ? settings : {};
  } catch {
    return {};
  }
}

export function initializeStore(userDataPath: string): SettingsStore {
  const path = join(userDataPath, 'settings.json');
  let settings = readSettings(path);

  return {
    get: (key) => settings[key],
    set(key, value) {
      const changed = { ...settings, [key]: value };
      writeFileAtomicSync(path, JSON.stringify(changed, null, '\t'), 0o600);
      settings = changed;
    },
  };
}
