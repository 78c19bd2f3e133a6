import { isRecord } from '@shared/utils/isRecord';

/** One live connection of a phone or computer to a seat. */
export interface SeatDevice {
  connectionId: string;
  userId: string;
  deviceType: 'desktop' | 'mobile';
  deviceName: string;
  /** A phone's, while its microphone feeds the seat. */
  micActive: boolean;
  /** Both in the server's time. */
  connectedAt: number;
  lastHeartbeat: number;
  /** Told to leave the seat. */
  ejected: boolean;
}

const textOf = (value: unknown, missing = '') => (typeof value === 'string' ? value : missing);
const numberOf = (value: unknown) => (typeof value === 'number' ? value : 0);

/** Reads a seat's branch of the presence tree. */
export function readSeatDevices(branch: unknown): SeatDevice[] {
  if (!isRecord(branch)) return [];

  return Object.entries(branch).flatMap(([connectionId, record]) => {
    if (!isRecord(record)) return [];

    return {
      connectionId,
      userId: textOf(record.userId),
      deviceType: record.deviceType === 'mobile' ? 'mobile' : 'desktop',
      deviceName: textOf(record.deviceName, 'Unknown'),
      micActive: record.micActive === true,
      connectedAt: numberOf(record.connectedAt),
      lastHeartbeat: numberOf(record.lastHeartbeat),
      ejected: record.ejected === true,
    };
  });
}
