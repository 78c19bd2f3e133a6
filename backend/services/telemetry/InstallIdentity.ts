import { randomUUID } from 'node:crypto';
import { readJsonFileSync } from '@backend/utils/files/readJsonFile';
import { writeFileAtomicSync } from '@backend/utils/files/writeFileAtomic';
import { z } from 'zod';

const identitySchema = z.object({ installId: z.string().min(1) });

/** The random id under which this installation reports. It tells nothing of who uses the program. */
export class InstallIdentity {
  private installId: string | null = null;

  constructor(private readonly path: string) {}

  /** The same in every run, until it is reset. Throws while a new one cannot be saved. */
  getInstallId(): string {
    this.installId ??= readJsonFileSync(this.path, identitySchema)?.installId ?? this.create();
    return this.installId;
  }

  resetInstallId(): string {
    this.installId = this.create();
    return this.installId;
  }

  private create(): string {
    const installId = randomUUID();
    writeFileAtomicSync(this.path, JSON.stringify({ installId, createdAt: Date.now() }));
    return installId;
  }
}
