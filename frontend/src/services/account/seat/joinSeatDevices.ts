import { getPresenceDb } from '@/services/cloud/cloudClient';
import { createResilientSubscription } from '@/services/cloud/resilientSubscription';
import { setSeatDevices } from '@/stores/account/companionStore';
import { readSeatDevices, type SeatDevice } from '@/stores/account/seatDevices';
import { createRendererLogger } from '@/utils/logger';
import { announceComputer } from './announceComputer';
import type { SeatHold } from './seatApi';
import { followServerClock, getServerNow } from './serverClock';

/** A device that has been silent for this long is gone. */
const SILENCE_LIMIT_MS = 5 * 60_000;

const logger = createRendererLogger('PresenceListener');

interface OwnRecord {
  connectionId: string;
  isStanding: boolean;
  connectedAt: number | undefined;
}

/**
 * Whether another computer has taken the seat. That this one's record is gone proves nothing by itself: the service
 * also removes it when the connection is lost. Whoever took the seat in the meantime is told by its later record.
 */
function isTakenOver(
  devices: readonly SeatDevice[],
  { connectionId, isStanding, connectedAt = Number.POSITIVE_INFINITY }: OwnRecord,
): boolean {
  const own = devices.find((device) => device.connectionId === connectionId);
  if (own ? own.ejected : isStanding) return true;

  return devices.some(
    (other) =>
      other !== own && other.deviceType === 'desktop' && !other.ejected && other.connectedAt > connectedAt,
  );
}

function followSeatDevices(seatPath: string, onDevices: (devices: SeatDevice[]) => void): () => void {
  const { stop } = createResilientSubscription({
    name: 'presence',
    async attach({ onPayload, onError }) {
      const presence = await getPresenceDb();
      const stopClock = followServerClock(presence);
      const stopDevices = presence.watchValue(
        seatPath,
        (branch) => {
          onPayload();
          onDevices(readSeatDevices(branch));
        },
        onError,
      );
      return () => {
        stopClock();
        stopDevices();
      };
    },
  });
  return stop;
}

interface SeatEvents {
  /** This computer is connected, for the first time or again. */
  onConnected(): void;
  /** The connection is lost. Another computer may have the seat until `onConnected`. */
  onLost(): void;
  /** Every few minutes, for what could not be written although the connection has not been lost. */
  onHeartbeat(): void;
  onTakenOver(): void;
}

/** Shows this computer among the seat's devices, and follows them. Answers its clean-up. */
export function joinSeatDevices(
  { teamId, seatId, connectionId }: SeatHold,
  userId: string,
  { onConnected, onLost, onHeartbeat, onTakenOver }: SeatEvents,
): () => void {
  const seatPath = `presence/${teamId}/${seatId}`;
  let devices: SeatDevice[] = [];
  let connectedAt: number | undefined;

  /** Until the service has confirmed the record, its time is only this computer's guess. */
  function noteConnectedAt(): void {
    if (announcement.isStanding())
      connectedAt ??= devices.find((device) => device.connectionId === connectionId)?.connectedAt;
  }

  const announcement = announceComputer({
    path: `${seatPath}/${connectionId}`,
    userId,
    connectedAt: () => connectedAt,
    onWritten() {
      noteConnectedAt();
      onConnected();
    },
    onLost,
    onHeartbeat,
  });

  const stopFollowing = followSeatDevices(seatPath, (latest) => {
    devices = latest;
    noteConnectedAt();

    const present = devices.filter(({ lastHeartbeat }) => getServerNow() - lastHeartbeat < SILENCE_LIMIT_MS);
    logger.debug(`Seat presence updated: ${present.length} devices`);
    setSeatDevices(present);

    const own = { connectionId, isStanding: announcement.isStanding(), connectedAt };
    if (isTakenOver(devices, own)) onTakenOver();
  });

  return () => {
    stopFollowing();
    announcement.stop();
  };
}
