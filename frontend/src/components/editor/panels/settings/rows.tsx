/*
 * Building blocks for settings pages: a bordered group with optional heading and footer, a row
 * with a switch, and a row that is one of several choices. Both rows share the ROW layout and
 * leave their state to the caller.
 */
import { Check, type LucideIcon } from 'lucide-react';
import { type ComponentProps, type ReactNode, useId } from 'react';
import { cn, Icon, ToggleSwitch } from '@/components/ui';

/**
 * The negative outline offset draws the focus ring inside the row, because the group clips
 * whatever reaches past its rounded border.
 */
export const ROW = 'flex h-10 w-full items-center gap-2.5 px-3 text-left -outline-offset-2';

interface SettingsGroupProps {
  label?: string;
  footer?: string;
  footerId?: string;
  children: ReactNode;
}

export function SettingsGroup({ label, footer, footerId, children }: SettingsGroupProps) {
  return (
    <div className="flex flex-col gap-1.5">
      {label && <h3 className="eyebrow px-1">{label}</h3>}
      <div className="divide-y overflow-hidden rounded-md border bg-surface-2 dark:bg-surface-1">
        {children}
      </div>
      {footer && (
        <p id={footerId} className="px-1 text-caption text-tertiary">
          {footer}
        </p>
      )}
    </div>
  );
}

/**
 * The id is left out because the row makes its own to join label and switch.
 */
interface SettingsToggleRowProps extends Omit<ComponentProps<typeof ToggleSwitch>, 'id'> {
  icon: LucideIcon;
  tooltip?: string;
}

/**
 * The whole row is a label for the switch, so a click on the icon or text toggles it too. The
 * label stays in the toggle props and therefore reaches ToggleSwitch as well as the visible text.
 */
export function SettingsToggleRow({ icon, tooltip, dataTour, ...toggle }: SettingsToggleRowProps) {
  const id = useId();

  return (
    <label htmlFor={id} data-tooltip={tooltip} data-tour={dataTour} className={cn(ROW, 'hover:bg-hover')}>
      <Icon icon={icon} size="sm" color="secondary" />
      <span className="flex-1">{toggle.label}</span>
      <ToggleSwitch id={id} {...toggle} />
    </label>
  );
}

interface SettingsChoiceRowProps {
  leading: ReactNode;
  label: string;
  checked: boolean;
  /** A word that marks the chosen row in place of the check. */
  badge?: string;
  onSelect(): void;
}

/**
 * The mark is hidden with invisible rather than removed, so it keeps its width and the label does
 * not shift when the choice moves. Screen readers get the state from aria-pressed instead.
 */
export function SettingsChoiceRow({ leading, label, checked, badge, onSelect }: SettingsChoiceRowProps) {
  return (
    <button type="button" aria-pressed={checked} onClick={onSelect} className={cn(ROW, 'hover:bg-hover')}>
      {leading}
      <span className="flex-1">{label}</span>
      <span aria-hidden className={cn('text-caption font-medium text-accent-text', !checked && 'invisible')}>
        {badge ?? <Icon icon={Check} size="sm" />}
      </span>
    </button>
  );
}
