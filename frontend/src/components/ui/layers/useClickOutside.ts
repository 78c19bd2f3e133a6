import { type MouseEvent as ReactMouseEvent, type RefObject, useEffect, useEffectEvent, useRef } from 'react';

/**
 * Calls `onOutside` for a press that began neither in the component nor in an excluded element.
 * Spread the result on the component's root; presses in its portals then count as inside too.
 */
export function useClickOutside(
  active: boolean,
  onOutside: (event: MouseEvent) => void,
  excluded: ReadonlyArray<RefObject<Element | null>> = [],
  { deferAttach = false } = {},
) {
  const insidePress = useRef<Event>(null);

  const onPress = useEffectEvent((event: MouseEvent) => {
    const path = event.composedPath();
    const isExcluded = excluded.some(({ current }) => current && path.includes(current));
    if (event !== insidePress.current && !isExcluded) onOutside(event);
  });

  useEffect(() => {
    if (!active) return;

    const attach = () => document.addEventListener('mousedown', onPress);
    const timer = deferAttach ? setTimeout(attach) : undefined;
    if (!deferAttach) attach();

    return () => {
      clearTimeout(timer);
      document.removeEventListener('mousedown', onPress);
    };
  }, [active, deferAttach]);

  return {
    onMouseDownCapture(event: ReactMouseEvent) {
      insidePress.current = event.nativeEvent;
    },
  };
}
