/*
 * Moves a progress bar by writing its scale straight to the element on each animation frame, so no
 * React render is needed for it. The loop ends once isMoving says no, and a new progress object
 * starts it again.
 */
import { useEffect, useRef } from 'react';
import { isMoving, type PlaceProgress, placeFraction } from '@/utils/sundayPosts/weeks/makingReveal';

/** How far the post of a place is, along its lower edge. */
export function PlaceProgressBar({ progress }: { progress: PlaceProgress }) {
  const barRef = useRef<HTMLDivElement>(null);

  useEffect(() => {
    let frame = 0;
    function draw() {
      // A fraction of 0.5 becomes "0.5 1": half the width at full height, growing from the left
      // edge.
      barRef.current?.style.setProperty('scale', `${placeFraction(progress, Date.now())} 1`);
      if (isMoving(progress)) frame = requestAnimationFrame(draw);
    }
    draw();
    // Stops the frame asked for last, so an old progress doesn't keep drawing beside a new one.
    return () => cancelAnimationFrame(frame);
  }, [progress]);

  return (
    <div className="absolute inset-x-0 bottom-0 h-0.75 bg-surface-3">
      <div ref={barRef} className="h-full origin-left bg-accent" />
    </div>
  );
}
