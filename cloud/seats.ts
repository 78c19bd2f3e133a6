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

/** `POST /api/companion/update-state`: whether the computer with this claim holds a show. */
export const presentingStateSchema = seatReleaseSchema.extend({ presenting: z.boolean() });

/** `PUT /api/seats/{seatId}/transitions` */
export const seatTransitionsSchema = z.object({
  durationMs: z.number(),
  backgroundCrossfadeMs: z.number(),
  linked: z.boolean(),
});

/** `PUT /api/seats/{seatId}/autopilot`: which of the AutoPilot's finds wait for the operator. */
export const confirmModeSchema = z.object({ confirmMode: z.enum(['always-confirm', 'confirm-uncertain']) });

/** `PUT /api/seats/{seatId}/settings`: changes these settings of the seat, and leaves the others. */
export const seatSettingsSchema = z.object({ values: z.record(id, z.json()) });

/** The answer of `POST /api/seats/{seatId}/hash-key`: what the phone and this computer code their words with. */
export const seatHashKeySchema = z.object({ hashKey: id, hashKeyId: id });
export type SeatHashKey = z.infer<typeof seatHashKeySchema>;

/** In one request. */
export const MAX_ITEMS_TAKEN = 100;

/** `POST /api/companion/{kind}/{seatId}/ack`: items from a phone that this computer has taken. */
export const phoneItemsTakenSchema = z.object({ teamId: id, ids: z.array(id).max(MAX_ITEMS_TAKEN) });

/**
 * What a seat's computer has in its service, under the seat's `liveTimeline`, for the phone to compare a scan with. The
 * second holds the same in codes, for a phone that listens.
 */
export const LIVE_TIMELINE_DOCUMENTS = { items: 'items', codes: 'codes' };
