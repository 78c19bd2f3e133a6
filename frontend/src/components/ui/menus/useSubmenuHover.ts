/*
 * Keeps at most one submenu open and delays its closing. Leaving a trigger or the submenu arms a
 * timer; entering a trigger opens its submenu at once, and entering the submenu cancels the timer.
 */
import { useEffect, useRef, useState } from 'react';

/** Long enough to cross the corner of a neighbouring row on the way to the submenu. */
const GRACE_MS = 250;

export function useSubmenuHover() {
  const [openId, setOpenId] = useState<string | null>(null);
  const pendingClose = useRef<ReturnType<typeof setTimeout>>(undefined);

  useEffect(() => () => clearTimeout(pendingClose.current), []);

  function cancelClose() {
    clearTimeout(pendingClose.current);
    pendingClose.current = undefined;
  }

  function open(id: string | null) {
    cancelClose();
    setOpenId(id);
  }

  function armClose() {
    // Leaving one row and entering a plain one both arm the timer. Keeping the first means the
    // wait is not extended and no timer is left that cancelClose cannot reach.
    if (openId !== null) pendingClose.current ??= setTimeout(() => open(null), GRACE_MS);
  }

  return {
    openId,
    open,
    close: () => open(null),
    toggle: (id: string) => open(id === openId ? null : id),
    triggerProps: (id?: string) => ({
      onPointerEnter: id === undefined ? armClose : () => open(id),
      onPointerLeave: armClose,
    }),
    panelProps: { onPointerEnter: cancelClose, onPointerLeave: armClose },
  };
}
