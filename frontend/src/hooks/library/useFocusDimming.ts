import { type FocusEvent, type PointerEvent, useRef, useState } from 'react';

interface DimmingOptions {
  defaultFocused?: boolean;
  dimOpacity?: number;
  focusOpacity?: number;
  /** Milliseconds. */
  transitionDuration?: number;
}

const itemProps = (id: string) => ({ 'data-focus-item': 'true', 'data-item-id': id });

/** Dims a list while the pointer and the keyboard are elsewhere. The look is in `styles/dimming.css`. */
export function useFocusDimming(options: DimmingOptions = {}) {
  const { defaultFocused = true, dimOpacity = 0.86, focusOpacity = 1, transitionDuration = 500 } = options;
  const [isFocused, setFocused] = useState(defaultFocused);
  const isPointerInside = useRef(false);

  const followPointer = (isInside: boolean) => (event: PointerEvent) => {
    // A finger leaves as soon as it lifts, which says nothing of where the operator is looking.
    if (event.pointerType === 'touch') return;

    isPointerInside.current = isInside;
    setFocused(isInside);
  };

  const style: Record<string, string | number> = {
    '--dim-opacity': dimOpacity,
    '--focus-opacity': focusOpacity,
    '--transition-duration': `${transitionDuration}ms`,
  };

  const containerProps = {
    'data-container-focused': isFocused,
    style,
    onPointerEnter: followPointer(true),
    onPointerLeave: followPointer(false),
    onFocus: () => setFocused(true),
    onBlur({ currentTarget, relatedTarget }: FocusEvent) {
      if (!isPointerInside.current && !currentTarget.contains(relatedTarget)) setFocused(false);
    },
  };

  return { isFocused, setFocused, containerProps, itemProps };
}
