/*
 * Keeps service records as JSON files in one folder, one file per record, named after its id.
 * Loading lists the folder, parses each file, checks it against a schema and drops optional fields
 * that do not hold up. Writing goes through a temporary file that is then renamed into place. No
 * state is held between calls, so the caller passes the folder each time.
 */
import { mkdir, readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { removeWithRetry } from '@backend/utils/files/renameWithRetry';
import { writeThenRename } from '@backend/utils/files/writeFileAtomic';
import {
  isValidCheckRunKeys,
  isValidTeamId,
  isValidUncheckedAirings,
  SERVICE_RECORD_SCHEMA_VERSION,
  type ServiceRecord,
} from '@shared/serviceRecord/serviceRecord';
import { errorCode } from '@shared/utils/errorName';
import { z } from 'zod';

const RECORD_EXTENSION = '.json';

/** Only what the program relies on: a record of a newer version may say more. */
const storedRecordSchema = z.object({
  schemaVersion: z.literal(SERVICE_RECORD_SCHEMA_VERSION),
  id: z.string().regex(/^sr-[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/),
  status: z.enum(['open', 'finalized']),
  localDate: z.string(),
  startedAt: z.number(),
  sittings: z.array(z.object({ startedAt: z.number(), endedAt: z.number() })),
  aired: z.array(z.object({ at: z.number(), slideId: z.string() })),
  snapshot: z.object({ items: z.array(z.object({ id: z.string(), kind: z.string() })) }).nullable(),
  launchId: z.string(),
});

const pathOf = (dir: string, id: string) => join(dir, id + RECORD_EXTENSION);

/** A file that does not hold a record is passed over and left as it is, since a newer version may have written it. */
export async function loadAllRecords(dir: string): Promise<{ records: ServiceRecord[]; skipped: number }> {
  // A `.json.tmp` left by an interrupted write ends in `.tmp`, so it is neither loaded nor counted
  // as skipped.
  const names = (await listFolder(dir)).filter((name) => name.endsWith(RECORD_EXTENSION));
  const records: ServiceRecord[] = [];

  for (const name of names) {
    const value = await readJson(join(dir, name));
    // Writing and removing derive the path from the id. A copy under another name would load the
    // same record twice, and removing the record would leave that copy behind.
    if (isStoredRecord(value) && name === value.id + RECORD_EXTENSION) {
      records.push(withValidOptionalFields(value));
    }
  }
  return { records, skipped: names.length - records.length };
}

export async function writeRecord(dir: string, record: ServiceRecord): Promise<void> {
  const path = pathOf(dir, record.id);
  await mkdir(dir, { recursive: true });
  await writeThenRename(`${path}.tmp`, path, JSON.stringify(record));
}

export async function removeRecordFile(dir: string, id: string): Promise<void> {
  await removeWithRetry(pathOf(dir, id));
}

async function listFolder(dir: string): Promise<string[]> {
  try {
    return await readdir(dir);
  } catch (error) {
    // A missing folder means no records yet. Other errors are passed on, so that an unreadable
    // folder is not taken for an empty one.
    if (errorCode(error) === 'ENOENT') return [];
    throw error;
  }
}

async function readJson(path: string): Promise<unknown> {
  try {
    return JSON.parse(await readFile(path, 'utf8'));
  } catch {
    // Covers a failed read as well as malformed JSON. The schema refuses null, so the file ends up
    // among the skipped ones.
    return null;
  }
}

function isStoredRecord(value: unknown): value is ServiceRecord {
  // Only the verdict is used. Zod leaves unknown keys out of its parsed output, so taking that
  // instead would lose fields the schema does not name, such as `endedAt`.
  return storedRecordSchema.safeParse(value).success;
}

function withValidOptionalFields(stored: ServiceRecord): ServiceRecord {
  // A bad optional field costs only itself, not the record. Spreading `false` adds nothing, so the
  // key is then absent rather than undefined.
  const { teamId, uncheckedAirings, checkRunKeys, ...record } = stored;
  return {
    ...record,
    ...(isValidTeamId(teamId) && { teamId }),
    ...(isValidUncheckedAirings(uncheckedAirings) && { uncheckedAirings }),
    ...(isValidCheckRunKeys(checkRunKeys) && { checkRunKeys }),
  };
}
