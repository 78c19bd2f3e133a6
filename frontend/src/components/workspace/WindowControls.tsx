/*
 * Draws the window buttons and passes their clicks to the main process through
 * `window.appAPI.windowControls`. The maximized state is only mirrored here: a click asks for a
 * toggle, and the icon changes when the window reports back.
 */
import { Copy, Minus, Square, X } from 'lucide-react';
import { useEffect, useState } from 'react';
import { Icon, IconButton } from '@/components/ui';
import { reportLabelledError } from '@/utils/errorReporting';

const BUTTON = 'h-full w-11.5 rounded-none -outline-offset-2';

/** Minimize, maximize and close, for the systems on which the window has no title bar of its own. */
export function WindowControls() {
  // The check sits outside `Buttons`, so that a framed window neither asks for the maximized state
  // nor subscribes to it.
  return window.appAPI.hasWindowFrame ? null : <Buttons />;
}

function Buttons() {
  const controls = window.appAPI.windowControls;
  const [isMaximized, setMaximized] = useState(false);

  // The first answer covers a window that was already maximized; the subscription covers later
  // changes, and what it returns is the effect's cleanup. If the question fails, the button stays
  // on "Maximize" until a change arrives.
  useEffect(() => {
    controls
      .isMaximized()
      .then(setMaximized, (error) => reportLabelledError('WindowControls.isMaximized', error));
    return controls.onMaximizeChange(setMaximized);
  }, []);

  return (
    <div className="window-no-drag flex h-full">
      <IconButton
        icon={Minus}
        size="sm"
        label="Minimize"
        onClick={() => controls.minimize()}
        className={BUTTON}
      />
      <IconButton
        icon={<Icon icon={isMaximized ? Copy : Square} size={13} />}
        label={isMaximized ? 'Restore' : 'Maximize'}
        onClick={() => controls.toggleMaximize()}
        className={BUTTON}
      />
      <IconButton
        icon={X}
        size="sm"
        label="Close"
        onClick={() => controls.close()}
        className={`${BUTTON} enabled:hover:bg-danger enabled:hover:text-on-color`}
      />
    </div>
  );
}
