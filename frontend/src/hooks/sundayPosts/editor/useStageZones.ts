import { type FocusEvent, type PointerEvent, useEffect, useRef, useState } from 'react';

type StageZone = 'words' | 'logo';

/** Long enough to reach a bar that stands beside its zone. */
const LEAVE_AFTER_MS = 400;

function zoneOf(target: EventTarget | null): StageZone | null {
  const element = target instanceof Element ? target : null;
  const marked = element?.closest<HTMLElement>('[data-stage-zone]')?.dataset.stageZone;
  if (marked === 'logo' || element?.closest('[data-node-id$="-logo"]')) return 'logo';
  return marked === 'words' || element?.closest('[data-node-id$="-words"]') ? 'words' : null;
}

/** Which part of the picture the operator is at, with the pointer or the keyboard. */
export function useStageZones() {
  const [pointed, setPointed] = useState<StageZone | null>(null);
  const [focused, setFocused] = useState<StageZone | null>(null);
  const leaving = useRef(0);

  useEffect(() => () => window.clearTimeout(leaving.current), []);

  function point(zone: StageZone | null) {
    window.clearTimeout(leaving.current);
    if (zone) setPointed(zone);
    else leaving.current = window.setTimeout(() => setPointed(null), LEAVE_AFTER_MS);
  }

  return {
    isAt: (zone: StageZone) => pointed === zone || focused === zone,
    isAnywhere: pointed !== null || focused !== null,
    zoneProps: {
      onPointerOver: ({ target }: PointerEvent) => point(zoneOf(target)),
      onPointerLeave: () => point(null),
      // The one place to type in is the words.
      onFocus: ({ target }: FocusEvent) => setFocused(zoneOf(target) ?? 'words'),
      onBlur: ({ currentTarget, relatedTarget }: FocusEvent) => {
        if (!(relatedTarget instanceof Node && currentTarget.contains(relatedTarget))) setFocused(null);
      },
    },
  };
}
