/*
 * Sends a glowing orb from the last target, or from the middle of the window, to the element the
 * assistant points at. The highlight store supplies the target and learns of the landing, and each
 * flight runs once in a mounted Orb. Timers then add the glow and, if a duration is set, clear the
 * highlight. Unmounting undoes the timers, the observer and the glow.
 */
import { useEffect, useRef } from 'react';
import { AuraBackground, Layer } from '@/components/ui';
import { useHighlightStore } from '@/stores/assistant/highlightStore';
import {
  type OrbFlight,
  orbFlightKeyframes,
  orbShapeKeyframes,
  orbTiming,
} from '@/utils/assistant/orbFlight';
import { prefersReducedMotion } from '@/utils/platform';

const GLOW = 'wrenna-orb-glow';

function centerOf({ left, top, width, height }: DOMRect) {
  return { x: left + width / 2, y: top + height / 2 };
}

/** Flies to what the assistant points at, and leaves it glowing. */
export function AssistantOrb() {
  // The flight as key mounts a new Orb each time, so pointing at the same element again still
  // flies.
  const { target, flight } = useHighlightStore();
  return target && <Orb key={flight} target={target} />;
}

function Orb({ target }: { target: Element }) {
  const orbRef = useRef<HTMLDivElement>(null);
  const shapeRef = useRef<HTMLDivElement>(null);

  useEffect(() => {
    // Read once instead of subscribed to, so that a change such as `markLanded` doesn't restart
    // the flight.
    const { lastTarget, durationMs, markLanded, clear } = useHighlightStore.getState();
    const timers: ReturnType<typeof setTimeout>[] = [];
    const after = (delayMs: number, act: () => void) => void timers.push(setTimeout(act, delayMs));

    // A target can leave the page while it is pointed at, and the highlight then has to go with
    // it.
    const observer = new MutationObserver(() => {
      if (!target.isConnected) clear();
    });
    observer.observe(document.body, { childList: true, subtree: true });
    // Scrolling moves the target within the window, so it comes before the box is measured below.
    target.scrollIntoView({ block: 'center', inline: 'center' });

    function land(): void {
      target.classList.add(GLOW);
      markLanded();
    }

    if (prefersReducedMotion()) {
      land();
      // A duration of 0 sets no timer, and the highlight stays until something else clears it.
      if (durationMs > 0) after(durationMs, clear);
    } else {
      const startsFromElement = lastTarget?.isConnected ?? false;
      const { spawnMs, travelMs, totalMs } = orbTiming(startsFromElement);
      const box = target.getBoundingClientRect();
      const center = { x: innerWidth / 2, y: innerHeight / 2 };
      // A previous target that has left the page has no usable box, so the flight starts from the
      // window's centre instead.
      const from = lastTarget?.isConnected ? centerOf(lastTarget.getBoundingClientRect()) : center;
      const flight: OrbFlight = { from, to: centerOf(box), center, startsFromElement };
      const radius = Number.parseFloat(getComputedStyle(target).borderRadius) || 0;
      const window = { width: innerWidth, height: innerHeight };

      const options = { duration: totalMs, fill: 'both' } as const;
      orbRef.current?.animate(orbFlightKeyframes(flight), options);
      shapeRef.current?.animate(orbShapeKeyframes(flight, box, radius, window), options).finished.then(
        (animation) => {
          // `fill: 'both'` would hold the last frame, so cancelling hands the shape back to its
          // own opacity of 0.
          animation.cancel();
        },
        () => {},
      );
      after(spawnMs + travelMs, land);
      // The duration counts from the end of the whole animation: with a total of 1500 ms and a
      // duration of 5000, the highlight clears at 6500.
      if (durationMs > 0) after(totalMs + durationMs, clear);
    }

    return () => {
      for (const timer of timers) clearTimeout(timer);
      observer.disconnect();
      target.classList.remove(GLOW);
    };
  }, [target]);

  return (
    <Layer aria-hidden className="pointer-events-none fixed inset-0 z-(--z-guide)">
      <div ref={orbRef} className="absolute size-24 overflow-hidden rounded-full opacity-0">
        <AuraBackground />
      </div>
      <div ref={shapeRef} className="absolute inset-0 bg-accent/25 opacity-0" />
    </Layer>
  );
}
