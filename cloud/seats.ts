import { z } from 'zod';

const id = z.string().min(1);

/** `POST /api/companion/connect`: claims a seat for a device. */
export const seatClaimSchema = z.object({
  teamId: id,
  seatId: id,
  deviceName: z.string(),
  deviceType: z.enum(['desktop', 'mobile']),
  /** The same for every claim of one computer. */
  deviceId: id.optional(),
  /** Takes the seat from a computer that holds it and is not presenting. */
  force: z.boolean().optional(),
});

/** Proves the claim from then on. */
export const seatClaimedSchema = z.object({ connectionId: id });

/** The answer 409: another computer holds the seat. */
export const seatConflictSchema = z.object({
  /** "SEAT_ACTIVE" while the other computer is presenting, when nobody interrupts it. */
  code: z.string(),
  currentDevice: z.object({ deviceName: z.string() }),
});
export type SeatConflict = z.infer<typeof seatConflictSchema>;

/** `POST /api/companion/disconnect` */
export const seatReleaseSchema = z.object({ teamId: id, seatId: id, connectionId: id });

/** `PUT /api/seats/{seatId}/transitions` */
export const seatTransitionsSchema = z.object({
  durationMs: z.number(),
  backgroundCrossfadeMs: z.number(),
  linked: z.boolean(),
});
