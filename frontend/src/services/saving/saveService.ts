import { timelinePersistence } from './timelineSaving';

/**
 * Saves the service, and answers whether that went well. Only then may a phone's items count as taken: after a crash
 * they would be neither here nor in the cloud.
 */
export async function saveService(): Promise<boolean> {
  try {
    await timelinePersistence.flushNow();
    return true;
  } catch {
    // Saving tries again by itself, and tells the operator.
    return false;
  }
}
