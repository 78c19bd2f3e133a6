import { errorFields } from '@shared/utils/errorName';
import { createLogger } from '../../utils/logger';
import type { SystemTools } from './systemTools';

const log = createLogger('SeparateSpaces');

/** Whether macOS is set to "Displays have separate Spaces", which breaks windows on a second display. */
export async function hasSeparateSpaces({ platform, run }: SystemTools): Promise<boolean> {
  if (platform !== 'darwin') return false;

  try {
    return (await run('defaults', ['read', 'com.apple.spaces', 'spans-displays'])).trim() === '0';
  } catch (error) {
    log.warn('Failed to read com.apple.spaces spans-displays:', errorFields(error));
    return false;
  }
}
