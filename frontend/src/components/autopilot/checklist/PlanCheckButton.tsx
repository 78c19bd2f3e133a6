/*
 * Shows the state of a plan item as a check box and, when clicked, reports the state that
 * stateAfterClick gives for the current one. It stores nothing itself, so the box changes only
 * when the parent passes a new state.
 */
import type { PlanItemState } from '@shared/serviceLedger/planItem';
import { Check, type LucideIcon } from 'lucide-react';
import { cn } from '@/components/ui';
import { stateAfterClick, stateLabelOf } from '@/utils/autopilot/checklistState';

interface PlanCheckButtonProps {
  title: string;
  state: PlanItemState;
  isSong: boolean;
  /** The item's kind. */
  glyph: LucideIcon;
  color: string;
  onSetState(state: PlanItemState): void;
}

/**
 * What a screen reader is told for each state. ACTIVE counts as not checked, and PARTIAL as
 * 'mixed'.
 */
const CHECKED = { DONE: true, PARTIAL: 'mixed', ACTIVE: false, PENDING: false } as const;

/** A box that holds the item's kind until a tick takes its place. */
export function PlanCheckButton({ title, state, isSong, glyph, color, onSetState }: PlanCheckButtonProps) {
  const label = stateLabelOf(state, isSong);
  // Only DONE swaps the glyph for a tick. PARTIAL keeps the glyph but drops the inline colour
  // below, which would otherwise win over the warning colour from the class.
  const Mark = state === 'DONE' ? Check : glyph;

  return (
    <button
      type="button"
      role="checkbox"
      aria-checked={CHECKED[state]}
      aria-label={`Change status of ${title}${label ? ` (now ${label})` : ''}`}
      data-tooltip="Click to check off"
      data-tour="aipanel.plan-check"
      onClick={() => onSetState(stateAfterClick(state))}
      className="group/check grid size-8 shrink-0 place-items-center rounded-sm"
    >
      <span
        style={{ color: state === 'PENDING' || state === 'ACTIVE' ? color : undefined }}
        className={cn(
          'grid size-6.5 place-items-center rounded-sm border border-strong transition-colors group-hover/check:bg-pressed',
          state === 'PARTIAL' && 'border-warning bg-warning/12 text-warning',
          state === 'DONE' && 'border-transparent bg-success text-inverse group-hover/check:opacity-80',
        )}
      >
        <Mark size={16} strokeWidth={state === 'DONE' ? 3 : 2} />
      </span>
    </button>
  );
}
