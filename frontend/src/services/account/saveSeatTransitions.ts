import type { TransitionChoice } from '@/stores/live/transitionsStore';
import { callWebApi } from './webApi';

const LIMIT_MS = 10_000;

/** Lets the seat's transitions follow it to whichever computer has it next. */
export async function saveSeatTransitions(
  seatId: string,
  { durationMs, backgroundCrossfadeMs, transitionsLinked }: TransitionChoice,
): Promise<void> {
  await callWebApi(`/api/seats/${encodeURIComponent(seatId)}/transitions`, {
    method: 'PUT',
    body: { durationMs, backgroundCrossfadeMs, linked: transitionsLinked },
    limitMs: LIMIT_MS,
  });
}
