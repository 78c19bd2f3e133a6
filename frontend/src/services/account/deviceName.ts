/*
 * Reads the computer's label from the main process, makes it readable and remembers it for as long
 * as the page lives.
 */
import { errorName } from '@shared/utils/errorName';
import { createRendererLogger } from '@/utils/logger';

const logger = createRendererLogger('getDeviceName');

let remembered: Promise<string> | undefined;

/** "Booth-Mac_2.local" is "Booth Mac 2". */
function cleanDeviceLabel(label: string): string {
  return label
    .replace(/\.local$/i, '')
    .replace(/[-_\s]+/g, ' ')
    .trim();
}

async function readDeviceName(): Promise<string> {
  try {
    const name = cleanDeviceLabel(await window.appAPI.system.getDeviceLabel());
    if (name) return name;
  } catch (error) {
    logger.warn('Could not read computer name', errorName(error));
  }
  // Reached after a failure, and also when cleaning leaves nothing, as with ".local".
  return navigator.platform || 'Desktop';
}

/** What the church's other devices call this computer. */
export function getDeviceName(): Promise<string> {
  // The promise is kept, not the name, so callers that ask at the same moment share one read. It
  // never rejects; a fallback name is remembered too.
  remembered ??= readDeviceName();
  return remembered;
}
