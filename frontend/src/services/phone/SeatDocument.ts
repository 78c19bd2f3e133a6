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
  /** Empty when the phone may not have the latest. */
  private written = '';
  private isStopped = false;
  /** One write after the other, since two that are on their way at once may arrive in any order. */
  private sending = Promise.resolve();

  constructor(private readonly options: SeatDocumentOptions<Content>) {}

  readonly schedule = (): void => {
    if (this.isStopped) return;
    clearTimeout(this.timer);
    this.timer = setTimeout(() => void this.write(), this.options.delayMs);
  };

  /** Writes what could not be written, once this computer is known to have its seat still. */
  retry(): void {
    if (this.written === '') this.schedule();
  }

  /** Settles once nothing is on its way any more. */
  stop(): Promise<void> {
    this.isStopped = true;
    clearTimeout(this.timer);
    return this.sending;
  }

  private async write(): Promise<void> {
    const { errorLabel, read, toFields } = this.options;
    const content = read();
    const text = JSON.stringify(content);
    if (text === this.written) return;

    const { isOnline } = useOnlineStatusStore.getState();
    this.written = isOnline ? text : '';
    if (!isOnline) return;

    try {
      const fields = await toFields(content);
      if (fields) await this.send(fields, () => this.written === text);
    } catch (error) {
      if (this.written === text) this.written = '';
      reportLabelledError(errorLabel, error);
    }
  }

  /** A later state may have taken less time to prepare, or the seat may have been left meanwhile. */
  private send(fields: CloudFields, isLatest: () => boolean): Promise<void> {
    const { path, userId } = this.options;

    const sent = this.sending.then(async () => {
      const db = await getCloudDb();
      if (isLatest() && !this.isStopped)
        await db.setDocument(path, { ...fields, updatedBy: userId, updatedAt: SERVER_TIME });
    });
    this.sending = sent.catch(() => {});
    return sent;
  }
}
