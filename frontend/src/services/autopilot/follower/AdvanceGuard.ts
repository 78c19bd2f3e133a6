import { isAfter, type ServicePlace } from '@/utils/autopilot/follower/followerPlan';

const COOLDOWN_MS = 5000;

/** Keeps the song follower from hurrying through the service, and from going back in it. */
export class AdvanceGuard {
  /** How far the service has come. */
  private furthest: ServicePlace | null = null;
  private lastAdvanceAt = Number.NEGATIVE_INFINITY;

  /** Why the follower may not go there now, if so. */
  evaluate(place: ServicePlace, now: number): 'cooldown' | 'backward' | null {
    if (now - this.lastAdvanceAt < COOLDOWN_MS) return 'cooldown';
    return this.furthest && !isAfter(place, this.furthest) ? 'backward' : null;
  }

  seedFurthest(place: ServicePlace): void {
    if (!this.furthest || isAfter(place, this.furthest)) this.furthest = place;
  }

  recordAdvance(place: ServicePlace, now: number): void {
    this.seedFurthest(place);
    this.lastAdvanceAt = now;
  }

  /** Only the operator may go back, and the service then goes on from there. */
  recordManual(place: ServicePlace | null, now: number): void {
    this.furthest = place ?? this.furthest;
    this.lastAdvanceAt = now;
  }
}
