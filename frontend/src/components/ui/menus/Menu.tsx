import type { Placement, ReferenceType } from '@floating-ui/react';
import { type MouseEvent, type ReactNode, useMemo, useState } from 'react';
import { cn } from '../cn';
import { Layer, OutsideClickCatcher } from '../layers/Layer';
import { useEscapeLayer } from '../layers/useEscapeLayer';
import { type MenuEntry, MenuPanel } from './MenuPanel';

interface MenuContent {
  items: readonly MenuEntry[];
  ariaLabel: string;
  /** For a menu of something that lies above the usual menus. */
  zClassName?: string;
}

function OpenMenu({
  zClassName = 'z-(--z-context-menu)',
  ...props
}: MenuContent & { anchor: ReferenceType; placement: Placement; onClose(): void }) {
  useEscapeLayer(true, props.onClose);

  return (
    <Layer
      onPointerDown={(event) => event.stopPropagation()}
      className={cn('fixed top-0 left-0', zClassName)}
    >
      <OutsideClickCatcher onClose={props.onClose} />
      <MenuPanel {...props} takesFocus />
    </Layer>
  );
}

interface Point {
  x: number;
  y: number;
}

/** A menu at a point of the window; closed while `position` is null. */
export function ContextMenu({
  position,
  ...menu
}: MenuContent & { position: Point | null; onClose(): void }) {
  const { x, y } = position ?? {};
  const anchor = useMemo(() => ({ getBoundingClientRect: () => new DOMRect(x, y, 0, 0) }), [x, y]);

  return position && <OpenMenu {...menu} anchor={anchor} placement="bottom-start" />;
}

/** The state of a `ContextMenu`: put `onContextMenu` on the element, and spread `menuProps` on the menu. */
export function useContextMenu() {
  const [position, setPosition] = useState<Point | null>(null);

  return {
    menuProps: { position, onClose: () => setPosition(null) },
    onContextMenu(event: MouseEvent) {
      event.preventDefault();
      event.stopPropagation();
      setPosition({ x: event.clientX, y: event.clientY });
    },
  };
}

interface MenuTriggerProps {
  'aria-haspopup': 'menu';
  'aria-expanded': boolean;
  onClick(event: MouseEvent<HTMLElement>): void;
}

/** A menu under a button. `trigger` draws the button, and spreads the properties it is given on it. */
export function Menu({
  trigger,
  align = 'start',
  ...menu
}: MenuContent & { trigger(props: MenuTriggerProps): ReactNode; align?: 'start' | 'end' }) {
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);

  return (
    <>
      {trigger({
        'aria-haspopup': 'menu',
        'aria-expanded': anchor !== null,
        onClick(event) {
          event.stopPropagation();
          setAnchor(event.currentTarget);
        },
      })}
      {anchor && (
        <OpenMenu {...menu} anchor={anchor} placement={`bottom-${align}`} onClose={() => setAnchor(null)} />
      )}
    </>
  );
}
