import { errorName } from '@shared/utils/errorName';
import { getPresenceDb } from '@/services/cloud/cloudClient';
import type { PresenceDb } from '@/services/cloud/PresenceDb';
import { SERVER_TIME } from '@/services/cloud/serverTime';
import { reportLabelledError } from '@/utils/errorReporting';
import { createRendererLogger } from '@/utils/logger';
import { getDeviceName } from '../deviceName';

const HEARTBEAT_MS = 2 * 60_000;

const logger = createRendererLogger('PresenceWriter');

interface Announcement {
  /** Of this computer's record in the presence tree. */
  path: string;
  userId: string;
  /** When the record was first written, if it ever was. */
  connectedAt(): number | undefined;
  /** The record stands, for the first time or again after a lost connection. */
  onWritten(): void;
  /** Until the record is written again, another computer may have the seat. */
  onLost(): void;
  /** The connection is alive, and the record still stands. */
  onHeartbeat(): void;
}

/** Shows the church's other devices that this computer is there, for as long as it can be reached. */
export function announceComputer({
  path,
  userId,
  connectedAt,
  onWritten,
  onLost,
  onHeartbeat,
}: Announcement) {
  let isStanding = false;
  let isStopped = false;
  let stopWatching = () => {};

  async function write(presence: PresenceDb): Promise<void> {
    try {
      const deviceName = await getDeviceName();
      // Asked for first, so that a connection lost right after the write leaves no record behind.
      await presence.removeOnDisconnect(path);
      if (isStopped) return;

      await presence.set(path, {
        userId,
        deviceType: 'desktop',
        deviceName,
        micActive: false,
        connectedAt: connectedAt() ?? SERVER_TIME,
        lastHeartbeat: SERVER_TIME,
      });
      if (isStopped) return;

      isStanding = true;
      logger.change('written', true, 'debug', 'Presence written', { path });
      onWritten();
    } catch (error) {
      isStanding = false;
      logger.change('written', false, 'error', 'Presence write failed', { path, reason: errorName(error) });
    }
  }

  async function beat(): Promise<void> {
    if (!isStanding) return;

    try {
      const presence = await getPresenceDb();
      await presence.update(path, { lastHeartbeat: SERVER_TIME });
      logger.change('heartbeat', true, 'debug', 'Presence heartbeat is fine');
      if (isStanding) onHeartbeat();
    } catch (error) {
      logger.change('heartbeat', false, 'error', 'Presence heartbeat failed', errorName(error));
    }
  }
  const heartbeat = setInterval(beat, HEARTBEAT_MS);

  async function start(): Promise<void> {
    const presence = await getPresenceDb();
    if (isStopped) return;

    stopWatching = presence.watchValue(
      '.info/connected',
      (isConnected) => {
        isStanding = false;
        if (isConnected === true) void write(presence);
        else onLost();
      },
      () => {},
    );
  }
  start().catch((error) => reportLabelledError('useCompanionSync.writePresence', error));

  return {
    /** Whether the record was written since this computer was last connected. */
    isStanding: () => isStanding,

    stop(): void {
      isStopped = true;
      isStanding = false;
      clearInterval(heartbeat);
      stopWatching();
      void withdraw(path);
    },
  };
}

async function withdraw(path: string): Promise<void> {
  try {
    const presence = await getPresenceDb();
    // Both are sent at once: after a sign-out, the second would be refused.
    await Promise.all([presence.remove(path), presence.cancelOnDisconnect(path)]);
    logger.debug('Presence cleared');
  } catch (error) {
    reportLabelledError('PresenceWriter.clearPresence', error);
  }
}
