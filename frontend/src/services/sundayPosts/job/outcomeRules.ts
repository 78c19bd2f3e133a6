import type { MakeOutcome } from '@/utils/sundayPosts/wording/makeOutcome';

interface OutcomeRule {
  /** Whether the job is done with the service, tries it a few times more, or leaves it for a later pass. */
  run: 'settle' | 'count' | 'later';
  /** What the operator hears. */
  notice?: {
    /** The posts can be made by hand from the list of earlier services. */
    canMakeNow: boolean;
    onlyWhenGivenUp?: true;
  };
}

const SETTLED: OutcomeRule = { run: 'settle' };
const LATER: OutcomeRule = { run: 'later' };
const FAILED: OutcomeRule = { run: 'count', notice: { canMakeNow: true, onlyWhenGivenUp: true } };
const FRUITLESS: OutcomeRule = { run: 'settle', notice: { canMakeNow: false } };

export const OUTCOME_RULES: Record<MakeOutcome, OutcomeRule> = {
  made: SETTLED,
  already_made: SETTLED,
  other_computer: SETTLED,
  switch_off: SETTLED,
  // Mostly a rehearsal, of which nobody needs to hear. The service itself may yet join its record.
  not_a_service: LATER,
  outside_service_times: LATER,
  waiting: LATER,
  in_progress: LATER,
  no_team: LATER,
  // Its own church may sign in again.
  other_church: LATER,
  nothing_to_post: FRUITLESS,
  refused: FRUITLESS,
  too_late: { run: 'settle', notice: { canMakeNow: true } },
  cannot_draw: FAILED,
  failed: FAILED,
};
