import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { readJsonFileSync } from '@backend/utils/files/readJsonFile';
import { removeQuietly } from '@backend/utils/files/removeQuietly';
import { writeFileAtomic } from '@backend/utils/files/writeFileAtomic';
import { DAY_MS } from '@shared/utils/durations';
import { z } from 'zod';

export const UPLOAD_SESSIONS_DIRNAME = 'media-upload-sessions';

/** The cloud forgets an upload that has not come to its end by then. */
const SESSION_LIFE_MS = DAY_MS;

const uploadSession = z.object({
  uploadSessionId: z.string(),
  sha256: z.string(),
  /** Of the parts that have gone up, by their number. */
  etags: z.record(z.string(), z.string()),
  startedAt: z.number().default(0),
  /** An earlier upload of the same bytes was forgotten. */
  hasBegunAnew: z.boolean().default(false),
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

  /** All parts have to go up once more, or had to once before. */
  beginsAnew(localId: string): boolean {
    const session = this.read(localId);
    if (!session) return false;
    return session.hasBegunAnew || Math.abs(Date.now() - session.startedAt) > SESSION_LIFE_MS;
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
