/*
 * Keeps the step on screen apart from the step requested. When their keys differ, the old one
 * plays its exit while inert, and a timer then puts the latest in its place with an enter
 * animation. An observer copies the content's height to the outer box, which animates it.
 */
import { type ReactNode, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { prefersReducedMotion } from '@/utils/platform';
import { cn } from '../cn';

const EXIT_MS = 200;

const MOTION = {
  up: { enter: 'animate-rise-in', exit: 'animate-sink-out' },
  forward: { enter: 'animate-forward-in', exit: 'animate-forward-out' },
  back: { enter: 'animate-back-in', exit: 'animate-back-out' },
};

interface StepTransitionProps<Step> {
  step: Step;
  stepKey?(step: Step): string;
  direction?: keyof typeof MOTION;
  children(step: Step): ReactNode;
}

/** Swaps one step of a panel for the next, while the panel's height follows its content. */
export function StepTransition<Step>({
  step,
  stepKey = String,
  direction = 'up',
  children,
}: StepTransitionProps<Step>) {
  const contentRef = useRef<HTMLDivElement>(null);
  // `entered` stays false until a timed swap, so the first step appears without an animation.
  const [shown, setShown] = useState({ step, entered: false });
  const [height, setHeight] = useState<number>();

  const key = stepKey(step);
  const shownKey = stepKey(shown.step);
  const exiting = key !== shownKey && !prefersReducedMotion();
  // Setting state during rendering makes React draw again at once. New data under the same key, or
  // any step under reduced motion, is taken over this way without an exit; the comparison stops
  // the loop.
  if (!exiting && !Object.is(step, shown.step)) setShown({ ...shown, step });

  const showLatest = useEffectEvent(() => setShown({ step, entered: true }));

  useEffect(() => {
    if (key === shownKey) return;

    // A second key change restarts the wait: B requested at 0 ms and C at 150 ms shows C at 350
    // ms, never B.
    const timer = setTimeout(showLatest, EXIT_MS);
    return () => clearTimeout(timer);
  }, [key, shownKey]);

  useLayoutEffect(() => {
    const content = contentRef.current;
    if (!content) return;

    const observer = new ResizeObserver(() => setHeight(content.offsetHeight));
    observer.observe(content);
    return () => observer.disconnect();
  }, []);

  return (
    <div
      style={{ height }}
      className="overflow-hidden transition-[height] duration-(--anim-normal) ease-emphasized"
    >
      <div ref={contentRef} className="flow-root">
        <div
          key={shownKey}
          inert={exiting}
          className={cn(exiting ? MOTION[direction].exit : shown.entered && MOTION[direction].enter)}
        >
          {children(shown.step)}
        </div>
      </div>
    </div>
  );
}
