/*
 * Lets one process per data folder listen on a socket whose path follows from that folder. A
 * process that cannot listen there sends its arguments and working directory to the same path as
 * JSON, and the listener hands them to `onLaunch`.
 */
import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { chmodSync, rmSync } from 'node:fs';
import { connect, createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { json } from 'node:stream/consumers';
import { z } from 'zod';
import { isWritableFolder } from './writableFolder';

const LONGEST_SOCKET_PATH = 100;

const launchSchema = z.object({ argv: z.array(z.string()), workingDirectory: z.string() });
type Launch = z.infer<typeof launchSchema>;

function socketPathFor(dataFolder: string): string {
  // The hash keeps the name at 31 characters however long the folder's path is, and gives the same
  // folder the same name in each launch.
  const name = `orvane-${createHash('sha256').update(dataFolder).digest('hex').slice(0, 24)}`;
  if (process.platform === 'win32') return `\\\\.\\pipe\\${name}`;

  const inDataFolder = join(dataFolder, 'instance.sock');
  // The check also creates the folder, without which listening would fail. The limit is in bytes,
  // so an "é" counts twice.
  const isUsable = isWritableFolder(dataFolder) && Buffer.byteLength(inDataFolder) <= LONGEST_SOCKET_PATH;
  return isUsable ? inDataFolder : join(tmpdir(), name);
}

async function tryListening(path: string, onLaunch: (launch: Launch) => void): Promise<boolean> {
  const server = createServer(async (socket) => {
    // Unreadable JSON becomes null, which the schema refuses, so a bad message is dropped.
    const launch = launchSchema.safeParse(await json(socket).catch(() => null));
    if (launch.success) onLaunch(launch.data);
  });

  try {
    // `once` rejects if the server emits an error first, as it does when the path is taken.
    await once(server.listen(path), 'listening');
  } catch {
    return false;
  }

  if (process.platform !== 'win32') chmodSync(path, 0o600);
  process.once('exit', () => server.close());
  return true;
}

async function tryRelaying(path: string): Promise<boolean> {
  const launch: Launch = { argv: process.argv, workingDirectory: process.cwd() };
  try {
    await once(connect(path).end(JSON.stringify(launch)), 'finish');
    return true;
  } catch {
    return false;
  }
}

/** The lock is a listening socket: the system frees it with the process, however that ends. */
export async function takeInstanceLock(dataFolder: string, onLaunch: (launch: Launch) => void) {
  const path = socketPathFor(dataFolder);

  if (await tryListening(path, onLaunch)) return true;
  if (await tryRelaying(path)) return false;

  // Nobody answers: the file was left by a run that was killed.
  rmSync(path, { force: true });
  // Another launch may have started to listen since the removal, hence the second round.
  if (await tryListening(path, onLaunch)) return true;
  if (await tryRelaying(path)) return false;
  throw new Error('The data folder could not be locked');
}
