/*
 * Claims a seat for this computer and, where another computer holds it, turns the conflict into a
 * prompt. `claimSeat` returns a promise that stays open while the operator is asked;
 * `confirmTakeover` or `dismissPrompt` settles it. The open question lives in a ref and what is
 * drawn lives in state, so both have to change together.
 */
import { useEffect, useRef, useState } from 'react';
import { connectAndSelectSeat, type SeatClaimOutcome } from '@/services/account/seatClaim';
import type { Seat } from '@/stores/account/teamDocuments';

export type SeatClaimResult =
  | { status: 'connected' }
  | { status: 'busy-presenting'; deviceName: string }
  | { status: 'cancelled' }
  | { status: 'error'; error: unknown };

/** What the operator is asked or told about a seat that another computer holds. */
export type SeatClaimPrompt =
  | { kind: 'takeover'; seatName: string; deviceName: string }
  | { kind: 'busy-presenting'; deviceName: string };

/**
 * A question still open: the seat it is about, and the resolver of the promise that `claimSeat`
 * returned.
 */
interface PendingTakeover {
  seat: Seat;
  settle(result: SeatClaimResult): void;
}

/**
 * For a forced claim. A conflict that remains even then is reported as a computer that is
 * presenting.
 */
function resultOf(outcome: SeatClaimOutcome): SeatClaimResult {
  if (outcome.status !== 'seat-conflict') return outcome;
  return { status: 'busy-presenting', deviceName: outcome.conflict.currentDevice.deviceName };
}

/** Claims a seat, and asks before taking it from a computer that is not presenting. Draw a `SeatConflictDialog` with it. */
export function useSeatClaim() {
  const [prompt, setPrompt] = useState<SeatClaimPrompt | null>(null);
  const [isTakingOver, setTakingOver] = useState(false);
  const pending = useRef<PendingTakeover | null>(null);

  // Does nothing when no question is open.
  function answerPending(result: SeatClaimResult): void {
    pending.current?.settle(result);
    pending.current = null;
  }
  // Without this, a caller would wait forever once the component is gone.
  useEffect(() => () => pending.current?.settle({ status: 'cancelled' }), []);

  async function claimSeat(seat: Seat): Promise<SeatClaimResult> {
    // Only one question can be open, so a new claim cancels the one before.
    answerPending({ status: 'cancelled' });
    const outcome = await connectAndSelectSeat(seat);
    if (outcome.status !== 'seat-conflict') return outcome;

    const { code, currentDevice } = outcome.conflict;
    const { deviceName } = currentDevice;
    // An active seat can't be taken over. The prompt only informs, so the result is returned at
    // once.
    if (code === 'SEAT_ACTIVE') {
      setPrompt({ kind: 'busy-presenting', deviceName });
      return { status: 'busy-presenting', deviceName };
    }

    return new Promise((settle) => {
      pending.current = { seat, settle };
      setPrompt({ kind: 'takeover', seatName: seat.name, deviceName });
    });
  }

  async function confirmTakeover(): Promise<void> {
    const takeover = pending.current;
    if (!takeover) return;

    setTakingOver(true);
    const result = resultOf(await connectAndSelectSeat(takeover.seat, { force: true }));
    setTakingOver(false);
    // The question was dismissed or replaced during the request, and its promise is already
    // settled. Going on would overwrite the newer prompt.
    if (pending.current !== takeover) return;

    // The other computer may have begun to present while the question was open.
    setPrompt(
      result.status === 'busy-presenting' ? { kind: 'busy-presenting', deviceName: result.deviceName } : null,
    );
    answerPending(result);
  }

  function dismissPrompt(): void {
    setPrompt(null);
    answerPending({ status: 'cancelled' });
  }

  return { claimSeat, prompt, isTakingOver, confirmTakeover, dismissPrompt };
}
