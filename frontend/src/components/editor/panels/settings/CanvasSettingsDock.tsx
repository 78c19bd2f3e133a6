/*
 * Puts a round button in a flyout that holds the canvas settings pages. The trigger props are
 * spread first, so the icon, label and class given here win over any of the same name from the
 * flyout.
 */
import { Settings2 } from 'lucide-react';
import { IconButton } from '@/components/ui';
import { Flyout } from '../../controls/Flyout';
import { CanvasSettingsPager } from './CanvasSettingsPager';

export function CanvasSettingsDock() {
  return (
    <Flyout
      ariaLabel="Canvas settings"
      placement="top-end"
      width={336}
      className="p-0"
      trigger={(trigger) => (
        <IconButton
          {...trigger}
          icon={Settings2}
          label="Canvas settings"
          data-tour="preseteditor.canvas-settings"
          className="pointer-events-auto size-10 rounded-full border border-default bg-raised shadow-popover enabled:hover:bg-surface-3 aria-expanded:text-accent-text"
        />
      )}
    >
      <CanvasSettingsPager />
    </Flyout>
  );
}
