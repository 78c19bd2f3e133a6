/** Between the popover and its target, and between it and the window's edge. */
const GAP = 16;
const MARGIN = 12;

type Side = 'bottom' | 'top' | 'right' | 'left';
type TargetBox = Pick<DOMRect, 'left' | 'top' | 'right' | 'bottom' | 'width' | 'height'>;

interface Size {
  width: number;
  height: number;
}

const SIDES: Side[] = ['bottom', 'top', 'right', 'left'];

const clamp = (value: number, length: number, available: number) =>
  Math.max(MARGIN, Math.min(value, available - length - MARGIN));

/** Beside the target on the first side with room for it, and inside the window whatever the target's place. */
export function placePopover(
  target: TargetBox,
  popover: Size,
  window: Size,
): { side: Side; left: number; top: number } {
  const room: Record<Side, number> = {
    bottom: window.height - target.bottom - popover.height,
    top: target.top - popover.height,
    right: window.width - target.right - popover.width,
    left: target.left - popover.width,
  };
  const side = SIDES.find((candidate) => room[candidate] >= GAP + MARGIN) ?? 'bottom';

  const middle = {
    left: target.left + target.width / 2 - popover.width / 2,
    top: target.top + target.height / 2 - popover.height / 2,
  };
  const { left, top } = {
    bottom: { ...middle, top: target.bottom + GAP },
    top: { ...middle, top: target.top - popover.height - GAP },
    right: { ...middle, left: target.right + GAP },
    left: { ...middle, left: target.left - popover.width - GAP },
  }[side];

  return {
    side,
    left: clamp(left, popover.width, window.width),
    top: clamp(top, popover.height, window.height),
  };
}
