import { z } from 'zod';

// A seat's phone and its computer tell each other of the MIDI set-up below this path of the realtime database. The phone
// writes "watch" while it shows that screen, and "edit"; the computer writes the others.
export const phoneMidiPath = (teamId: string, seatId: string) => `phoneMidi/${teamId}/${seatId}`;

export const PHONE_MIDI_ANSWERS = ['summary', 'heard', 'editResult'] as const;

/** In characters of JSON. */
export const MAX_PHONE_MIDI_SUMMARY = 30_000;

export const phoneMidiWatchSchema = z.object({
  /** "learn" while the phone waits to be told which button was pressed. */
  mode: z.enum(['view', 'learn']),
  /** Edits from before this time are not meant any more. */
  since: z.number(),
});

export const phoneMidiEditSchema = z.object({
  id: z.string().min(1).max(64),
  at: z.number(),
  /** JSON text. */
  op: z.string(),
});
