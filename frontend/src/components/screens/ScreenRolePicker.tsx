/*
 * Lets the operator pick a role from a list that opens below a button showing the current one. The
 * component holds nothing but whether the list is open: the role comes in as `value` and a choice
 * goes out through `onChange`, so the caller has to store it. `holders` affects the wording of the
 * options alone, and the swap or takeover they announce is up to the caller.
 */
import { useId, useRef, useState } from 'react';
import { Badge, DropdownChevron, Icon, MenuItem, Popover } from '@/components/ui';
import { roleInfo, SCREEN_ROLES, type ScreenRole } from '@/stores/screens/screenRoles';

/** The roles that other screens hold, each with the name of its holder, and whether that would get this screen's. */
export type RoleHolders = Partial<Record<ScreenRole, { name: string; swaps: boolean }>>;

interface ScreenRolePickerProps {
  value: ScreenRole;
  onChange(role: ScreenRole): void;
  /**
   * A role with no entry here is shown with its own subtext, as one that can be had without
   * touching another screen.
   */
  holders?: RoleHolders;
  disabled?: boolean;
}

export function ScreenRolePicker({ value, onChange, holders = {}, disabled }: ScreenRolePickerProps) {
  const listId = useId();
  const triggerRef = useRef<HTMLButtonElement>(null);
  const [isOpen, setOpen] = useState(false);
  const chosen = roleInfo(value);

  return (
    <>
      <button
        ref={triggerRef}
        type="button"
        role="combobox"
        aria-label="Select screen role"
        aria-haspopup="listbox"
        aria-expanded={isOpen}
        aria-controls={isOpen ? listId : undefined}
        disabled={disabled}
        onClick={() => setOpen(!isOpen)}
        onKeyDown={(event) => {
          // ArrowDown opens the list but does not close it, unlike a click, which toggles. Its
          // default is prevented so that the page does not scroll under the list. Other keys keep
          // their normal effect on the button.
          if (event.key !== 'ArrowDown') return;
          event.preventDefault();
          setOpen(true);
        }}
        className="flex w-full items-center gap-2.5 rounded-md border border-default bg-surface-1 px-2.5 py-2 text-left transition enabled:hover:border-strong disabled:cursor-not-allowed disabled:opacity-50"
      >
        <span className="flex" style={{ color: chosen.color }}>
          <Icon icon={chosen.icon} size={18} />
        </span>
        <span className="min-w-0 flex-1">
          <span className="block truncate text-control font-medium">{chosen.label}</span>
          <span className="block truncate text-caption text-tertiary">{chosen.subtext}</span>
        </span>
        <DropdownChevron isOpen={isOpen} />
      </button>

      <Popover
        isOpen={isOpen}
        onClose={() => setOpen(false)}
        triggerRef={triggerRef}
        role="listbox"
        ariaLabel="Screen role"
        panelId={listId}
        panelClassName="p-1"
        minWidth={280}
        maxHeight={400}
        gap={4}
      >
        {SCREEN_ROLES.map(({ role, label, subtext, icon }) => {
          const holder = holders[role];
          // With no holder this still yields “Takes over from”, but the subtitle below uses it
          // only when there is a holder.
          const change = holder?.swaps ? 'Swaps with' : 'Takes over from';

          return (
            <MenuItem
              key={role}
              role="option"
              icon={icon}
              checked={role === value}
              subtitle={holder ? `${change} “${holder.name}”` : subtext}
              trailing={holder?.swaps && <Badge>Swap</Badge>}
              className="py-1.5"
              onClick={() => {
                // The list closes before the caller hears of the choice. Picking the role that is
                // already checked calls `onChange` as well.
                setOpen(false);
                onChange(role);
              }}
            >
              {label}
            </MenuItem>
          );
        })}
      </Popover>
    </>
  );
}
