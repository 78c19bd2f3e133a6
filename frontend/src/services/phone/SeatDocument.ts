import type { CloudFields } from '@/services/cloud/CloudDb';
import { getCloudDb } from '@/services/cloud/cloudClient';
import { SERVER_TIME } from '@/services/cloud/serverTime';
import { useOnlineStatusStore } from '@/stores/workspace/onlineStatusStore';
import { reportLabelledError } from '@/utils/errorReporting';

interface SeatDocumentOptions<Content> {
  path: string;
  userId: string;
  /** Several changes within this time are written as one. */
  delayMs: number;
  errorLabel: string;
  read(): Content;
  /** Null leaves the document as it is. */
  toFields(content: Content): CloudFields | null | Promise<CloudFields | null>;
}

/**
 * A document in which this computer tells its seat's phone something, written anew whenever that has changed. Nothing
 * waits for the network: by the time it is back, the seat may be another computer's.
 */
export class SeatDocument<Content> {
  private timer: ReturnType<typeof setTimeout> | undefined;
  private written = '';
  private isStopped = false;

  constructor(private readonly options: SeatDocumentOptions<Content>) {}

  readonly schedule = (): void => {
    if (this.isStopped) return;
    clearTimeout(this.timer);
    this.timer = setTimeout(() => void this.write(), this.options.delayMs);
  };

  stop(): void {
    this.isStopped = true;
    clearTimeout(this.timer);
  }

  private async write(): Promise<void> {
    const { path, userId, errorLabel, read, toFields } = this.options;
    const content = read();
    const text = JSON.stringify(content);
    if (text === this.written || !useOnlineStatusStore.getState().isOnline) return;

    this.written = text;
    try {
      const fields = await toFields(content);
      const db = await getCloudDb();
      // A later state may have taken less time to prepare.
      const isLatest = this.written === text;
      if (fields && isLatest && !this.isStopped)
        await db.setDocument(path, { ...fields, updatedBy: userId, updatedAt: SERVER_TIME });
    } catch (error) {
      // The next change tries again.
      if (this.written === text) this.written = '';
      reportLabelledError(errorLabel, error);
    }
  }
}
