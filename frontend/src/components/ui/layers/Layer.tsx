import type { ComponentProps, SyntheticEvent } from 'react';
import { createPortal } from 'react-dom';

const stop = (event: SyntheticEvent) => event.stopPropagation();

/** Draws over the page. React would carry its clicks on to the card or row that opened it, so they end here. */
export function Layer(props: ComponentProps<'div'>) {
  return createPortal(
    <div role="none" onClick={stop} onDoubleClick={stop} onContextMenu={stop} {...props} />,
    document.body,
  );
}

/** Takes the click beside a floating panel, so that it closes the panel and presses nothing beneath. */
export function OutsideClickCatcher({ onClose }: { onClose(): void }) {
  return (
    <div
      aria-hidden
      data-bubble-menu-catcher
      onClick={onClose}
      onPointerDown={stop}
      onContextMenu={(event) => {
        event.preventDefault();
        onClose();
      }}
      className="window-no-drag fixed inset-0"
    />
  );
}
