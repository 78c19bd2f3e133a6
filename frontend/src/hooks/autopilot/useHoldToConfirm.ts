import { type KeyboardEvent, useEffect, useRef, useState } from 'react';

const HOLD_MS = 1200;

/** For a button that acts once it has been held for a moment. Letting go earlier does nothing. */
export function useHoldToConfirm(onHeld: () => void) {
  const [isHolding, setHolding] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);

  function release(): void {
    clearTimeout(timer.current);
    setHolding(false);
  }
  function press(): void {
    clearTimeout(timer.current);
    setHolding(true);
    timer.current = setTimeout(() => {
      setHolding(false);
      onHeld();
    }, HOLD_MS);
  }
  /** Not by Space, which steps the service whatever has the focus. */
  function pressByKey({ key, repeat }: KeyboardEvent): void {
    if (!repeat && key === 'Enter') press();
  }

  return {
    isHolding,
    holdMs: HOLD_MS,
    holdProps: {
      onPointerDown: press,
      onPointerUp: release,
      onPointerLeave: release,
      onPointerCancel: release,
      onKeyDown: pressByKey,
      onKeyUp: release,
      onBlur: release,
    },
  };
}
