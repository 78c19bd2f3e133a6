import { useEffect, useRef } from 'react';

const DISMISSIBLE = '[role="alertdialog"], [role="menu"], [data-bubble-menu-catcher]';

/** A close for a dialog's backdrop that ignores the press with which the operator only meant to close a menu. */
export function useGuardedModalClose(close: () => void): () => void {
  const pressWasTaken = useRef(false);

  useEffect(() => {
    function onPress() {
      pressWasTaken.current = document.querySelector(DISMISSIBLE) !== null;
    }

    window.addEventListener('mousedown', onPress, true);
    return () => window.removeEventListener('mousedown', onPress, true);
  }, []);

  return () => {
    if (!pressWasTaken.current) close();
    pressWasTaken.current = false;
  };
}
