import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { chmodSync, rmSync } from 'node:fs';
import { connect, createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { json, text } from 'node:stream/consumers';
import { errorCode } from '@shared/utils/errorName';
import { z } from 'zod';
import { isWritableFolder } from './writableFolder';

const LONGEST_SOCKET_PATH = 100;
const LOCK_ATTEMPTS = 5;
const TAKEN = 'taken';

const launchSchema = z.object({ argv: z.array(z.string()), workingDirectory: z.string() });
type Launch = z.infer<typeof launchSchema>;

/** Answers whether the program takes the launch. One that is ending does not. */
type OnLaunch = (launch: Launch) => boolean;

function socketPathFor(dataFolder: string): string {
  const name = `orvane-${createHash('sha256').update(dataFolder).digest('hex').slice(0, 24)}`;
  if (process.platform === 'win32') return `\\\\.\\pipe\\${name}`;

  const inDataFolder = join(dataFolder, 'instance.sock');
  const isUsable = isWritableFolder(dataFolder) && Buffer.byteLength(inDataFolder) <= LONGEST_SOCKET_PATH;
  return isUsable ? inDataFolder : join(tmpdir(), name);
}

async function tryListening(path: string, onLaunch: OnLaunch): Promise<boolean> {
  const server = createServer({ allowHalfOpen: true }, async (socket) => {
    // The other process may have been ended meanwhile.
    socket.on('error', () => {});
    const sent = socket.iterator({ destroyOnReturn: false });
    const launch = launchSchema.safeParse(await json(sent).catch(() => null));
    // Without an answer it waits, until the end of this process closes the connection.
    if (launch.success && onLaunch(launch.data)) socket.end(TAKEN);
  });

  try {
    await once(server.listen(path), 'listening');
  } catch {
    return false;
  }

  if (process.platform !== 'win32') chmodSync(path, 0o600);
  process.once('exit', () => server.close());
  return true;
}

async function tryRelaying(path: string): Promise<'taken' | 'ended' | 'nobody'> {
  const launch: Launch = { argv: process.argv, workingDirectory: process.cwd() };
  try {
    return (await text(connect(path).end(JSON.stringify(launch)))) === TAKEN ? 'taken' : 'ended';
  } catch (error) {
    return errorCode(error) === 'ECONNREFUSED' ? 'nobody' : 'ended';
  }
}

/**
 * The lock is a listening socket: the system frees it with the process, however that ends. Whoever closes the program
 * and opens it again at once gets it too: the new process waits for the old one.
 */
export async function takeInstanceLock(dataFolder: string, onLaunch: OnLaunch): Promise<boolean> {
  const path = socketPathFor(dataFolder);

  for (let attempt = 1; attempt <= LOCK_ATTEMPTS; attempt++) {
    if (await tryListening(path, onLaunch)) return true;

    const answer = await tryRelaying(path);
    if (answer === 'taken') return false;
    // The file was left by a run that was killed.
    if (answer === 'nobody') rmSync(path, { force: true });
  }
  throw new Error('The data folder could not be locked');
}
