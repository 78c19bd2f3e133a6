import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { readJsonFileSync } from '@backend/utils/files/readJsonFile';
import { removeQuietly } from '@backend/utils/files/removeQuietly';
import { writeFileAtomic } from '@backend/utils/files/writeFileAtomic';
import { z } from 'zod';

export const UPLOAD_SESSIONS_DIRNAME = 'media-upload-sessions';

const uploadSession = z.object({
  uploadSessionId: z.string(),
  sha256: z.string(),
  /** Of the parts that have gone up, by their number. */
  etags: z.record(z.string(), z.string()),
});

export type UploadSession = z.infer<typeof uploadSession>;

/** Which parts of each file are in the cloud already, so that an upload goes on where it was cut off. */
export class UploadSessions {
  constructor(private readonly dir: string) {}

  read(localId: string): UploadSession | null {
    return readJsonFileSync(this.pathOf(localId), uploadSession);
  }

  write(localId: string, session: UploadSession): Promise<void> {
    return writeFileAtomic(this.pathOf(localId), JSON.stringify(session));
  }

  forget(localId: string): Promise<void> {
    return removeQuietly(this.pathOf(localId));
  }

  /** The ids of the files whose upload has begun. */
  list(): string[] {
    try {
      return readdirSync(this.dir).flatMap((name) => /^(\w+)\.json$/.exec(name)?.[1] ?? []);
    } catch {
      return [];
    }
  }

  private pathOf(localId: string): string {
    return join(this.dir, `${localId}.json`);
  }
}
