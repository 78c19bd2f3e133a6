import type { StepKind } from '@/utils/editor/document/history';

let nextStep: StepKind | undefined;

export function beginSliderDrag(): void {
  nextStep = 'own';
}

export function endSliderDrag(): void {
  nextStep = undefined;
}

/** The undo step for a change that a control makes now: one drag of a slider is one step, however slow. */
export function takeUndoStep(): StepKind | undefined {
  const step = nextStep;
  if (step) nextStep = 'continue';
  return step;
}
