import { type ComponentProps, type CSSProperties, useLayoutEffect, useRef, useState } from 'react';
import { cn, FLOATING_PANEL } from '@/components/ui';
import { placePopover } from '@/utils/guides/placePopover';

const UNPLACED: CSSProperties = { left: -9999, top: -9999, visibility: 'hidden' };

interface AnchoredPopoverProps extends ComponentProps<'div'> {
  rect: DOMRect;
}

/** A box beside a control. It leaves the focus where it is. */
export function AnchoredPopover({ rect, className, ...rest }: AnchoredPopoverProps) {
  const boxRef = useRef<HTMLDivElement>(null);
  const [place, setPlace] = useState(UNPLACED);

  useLayoutEffect(() => {
    const box = boxRef.current;
    if (!box) return;

    // Not its box on the screen, which an animation scales.
    const size = { width: box.offsetWidth, height: box.offsetHeight };
    const { left, top } = placePopover(rect, size, { width: innerWidth, height: innerHeight });
    setPlace({ left, top });
  }, [rect]);

  return (
    <div
      ref={boxRef}
      data-guide-popover
      style={place}
      className={cn(FLOATING_PANEL, 'window-no-drag fixed p-4', className)}
      {...rest}
    />
  );
}
