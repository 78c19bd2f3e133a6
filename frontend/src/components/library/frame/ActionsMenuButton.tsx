/*
 * Renders one button in two forms, depending on `actions`: a function is run by the click, while
 * an array is opened as a menu.
 */
import { ChevronDown } from 'lucide-react';
import { Button, type IconSource, Menu, type MenuEntry } from '@/components/ui';

interface ActionsMenuButtonProps {
  icon: IconSource;
  label: string;
  ariaLabel: string;
  dataTour: string;
  /** One thing to do, or a menu of several. */
  actions: (() => void) | MenuEntry[];
}

/** A tab's create or import button. */
export function ActionsMenuButton({ icon, label, ariaLabel, dataTour, actions }: ActionsMenuButtonProps) {
  // Shared by both forms so that they look and are named alike. The menu spreads its trigger props
  // after these, so the trigger wins where names collide.
  const button = {
    size: 'sm',
    variant: 'secondary',
    icon,
    title: ariaLabel,
    'aria-label': ariaLabel,
    'data-tour': dataTour,
    children: label,
  } as const;

  // An array means a menu even when it holds a single entry or none.
  if (!Array.isArray(actions)) return <Button {...button} onClick={actions} />;

  return (
    <Menu
      items={actions}
      ariaLabel={ariaLabel}
      align="end"
      trigger={(trigger) => (
        <Button
          {...button}
          {...trigger}
          rightIcon={ChevronDown}
          className="pr-2 aria-expanded:*:last:rotate-180"
        />
      )}
    />
  );
}
