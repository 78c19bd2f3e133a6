import { createRendererLogger } from '@/utils/logger';

const logger = createRendererLogger('SundayPostsJob');

/** What an earlier page left. What cannot be read counts as missing. */
export function readStored(key: string, once: string, problem: string): unknown {
  try {
    return JSON.parse(localStorage.getItem(key) ?? 'null');
  } catch {
    logger.once(once, 'warn', problem);
    return null;
  }
}

export function writeStored(key: string, value: unknown, once: string, problem: string): void {
  try {
    localStorage.setItem(key, JSON.stringify(value));
  } catch {
    logger.once(once, 'warn', problem);
  }
}
