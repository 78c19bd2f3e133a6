import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { errorCode, errorFields } from '@shared/utils/errorName';
import { z } from 'zod';
import { writeFileAtomicSync } from '../../utils/files/writeFileAtomic';
import { createLogger } from '../../utils/logger';

const ACCOUNT_SETUP_FILENAME = 'account-setup.json';

const logger = createLogger('AccountSetup');

const recordSchema = z.object({
  signedInAt: z.string().nullable().catch(null),
  existingInstall: z.boolean().catch(false),
  recordedAt: z.string().catch(''),
  recordedVersion: z.string().catch(''),
  /** The church whose library and service this computer holds. */
  teamId: z.string().nullable().catch(null),
});
type AccountSetupRecord = z.infer<typeof recordSchema>;

export interface AccountSetupInputs {
  userDataPath: string;
  version: string;
  /** Taken before this launch wrote anything: by the time of the question, a new install has data too. */
  wasInUseAtLaunch: boolean;
  /** The church that the library was last in step with, for a record that names none. */
  readSyncedTeam(): string | undefined;
}

function readRecord({ userDataPath }: AccountSetupInputs): AccountSetupRecord | 'missing' | 'corrupt' {
  try {
    return recordSchema.parse(JSON.parse(readFileSync(join(userDataPath, ACCOUNT_SETUP_FILENAME), 'utf8')));
  } catch (error) {
    return errorCode(error) === 'ENOENT' ? 'missing' : 'corrupt';
  }
}

function writeRecord({ userDataPath }: AccountSetupInputs, record: AccountSetupRecord): void {
  try {
    writeFileAtomicSync(join(userDataPath, ACCOUNT_SETUP_FILENAME), JSON.stringify(record, null, 2));
  } catch (error) {
    logger.warn('Could not save the account setup record', errorFields(error));
  }
}

function newRecord({ version }: AccountSetupInputs, existingInstall: boolean): AccountSetupRecord {
  return {
    signedInAt: null,
    existingInstall,
    recordedAt: new Date().toISOString(),
    recordedVersion: version,
    teamId: null,
  };
}

/** Only a new install that has never signed in must do so. A damaged record never keeps the operator out. */
export function resolveAccountSetup(
  inputs: AccountSetupInputs,
  signedInHere: boolean,
): { needsFirstSignIn: boolean } {
  const stored = readRecord(inputs);
  if (stored === 'corrupt') return { needsFirstSignIn: false };

  let record = stored === 'missing' ? newRecord(inputs, inputs.wasInUseAtLaunch) : stored;
  if (signedInHere && record.signedInAt === null)
    record = { ...record, signedInAt: new Date().toISOString() };
  if (record !== stored) writeRecord(inputs, record);

  return { needsFirstSignIn: record.signedInAt === null && !record.existingInstall };
}

/** Keeps the first sign-in's time. Signing out never clears it. */
export function markComputerSignedIn(inputs: AccountSetupInputs): void {
  const stored = readRecord(inputs);
  const record = typeof stored === 'string' ? newRecord(inputs, false) : stored;

  if (record.signedInAt === null) writeRecord(inputs, { ...record, signedInAt: new Date().toISOString() });
}

/**
 * Answers whether this computer belongs to the church. Two churches would find each other's songs among their own, so it
 * changes hands only when somebody has confirmed that. Signing out changes nothing.
 */
export function joinChurch(
  inputs: AccountSetupInputs,
  teamId: string,
  { isConfirmed }: { isConfirmed: boolean },
): boolean {
  const stored = readRecord(inputs);
  const record = typeof stored === 'string' ? newRecord(inputs, true) : stored;

  const belongsTo = record.teamId ?? inputs.readSyncedTeam() ?? teamId;
  if (!isConfirmed && belongsTo !== teamId) return false;
  if (record.teamId !== teamId) writeRecord(inputs, { ...record, teamId });
  return true;
}
