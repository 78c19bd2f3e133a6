/*
 * Draws the card of one connected screen, with its preview, name, on/off switch and role picker.
 * The card keeps no state: it looks up the output bound to its display and derives the rest from
 * that. Changes go to the displays store or to `assignRoleWithSwap`, and the card redraws when the
 * store's outputs change. A display can have no output yet, so the name, status and controls each
 * have a form for that case.
 */
import { Laptop, Monitor } from 'lucide-react';
import { OutputRolePreview } from '@/components/live/preview/OutputRolePreview';
import { cn, Icon, ToggleSwitch } from '@/components/ui';
import { assignRoleWithSwap } from '@/services/screens/assignRoleWithSwap';
import { useDisplaysStore } from '@/stores/screens/displayOutputStore';
import { flashScreenNumber } from '@/stores/screens/flashScreenNumber';
import {
  type DisplayRecord,
  holderToRelieve,
  type OutputConfig,
  outputsOfRole,
} from '@/stores/screens/outputRecords';
import { outputDisplayName, roleInfo, type ScreenRole } from '@/stores/screens/screenRoles';
import { createRendererLogger } from '@/utils/logger';
import { FlashButton } from '../FlashButton';
import { type RoleHolders, ScreenRolePicker } from '../ScreenRolePicker';
import { ScreenName } from './ScreenName';
import { ScreenSettingsMenu } from './ScreenSettingsMenu';

const logger = createRendererLogger('DisplaysSettings');

interface DisplayRoleCardProps {
  display: DisplayRecord;
  /** The number that this screen shows when it is flashed. */
  number: number;
  /**
   * True while the card plays its leaving animation. The list has to keep the entry until then, or
   * the card would vanish at once.
   */
  isExiting: boolean;
}

/**
 * The order of the checks matters: the primary display reads “This computer” even if it has an
 * output, and a missing output is ruled out before `enabled` is read.
 */
function statusOf(display: DisplayRecord, output: OutputConfig | undefined): string {
  if (display.isPrimary) return 'This computer';
  if (!output) return 'Not in use';
  return output.enabled ? roleInfo(output.role).subtext : 'Turned off';
}

/**
 * Returns undefined when the name may be changed. A name is stored on the output, so a screen
 * without one has nowhere to keep it until a role is chosen.
 */
function whyNotRenamable(display: DisplayRecord, output: OutputConfig | undefined): string | undefined {
  if (display.isPrimary) return 'This computer';
  return output ? undefined : 'Choose what this screen shows first';
}

/** One connected screen: what it shows, and everything the operator can change about it. */
export function DisplayRoleCard({ display, number, isExiting }: DisplayRoleCardProps) {
  const outputs = useDisplaysStore((state) => state.outputs);
  // The actions are read without subscribing, so they cause no redraws. The subscription to
  // `outputs` above is what keeps the card current.
  const { setScreenToDontUse, toggleOutput, renameOutput } = useDisplaysStore.getState();

  const output = outputs.find(({ displayId }) => displayId === display.id);
  // Null both for a screen without an output and for one that is switched off. The preview, the
  // icon's colour and the status dot go by this, while the picker goes by the stored role, so a
  // screen that is turned off still shows which role it will come back with.
  const liveRole = output?.enabled ? output.role : null;
  const name = output ? outputDisplayName(output) : display.label;
  // Collects, for the picker, who would have to give up each role. This screen's own role is left
  // out, and of several outputs with the same role only the one that `holderToRelieve` returns is
  // kept, so a role gets at most one entry. The comparison is by identity, so that function must
  // return an element of the list it was given. A swap needs a role to hand over and a connected
  // holder: if this screen has no output, or the holder's `displayId` is null, the picker says
  // “Takes over from”.
  const roleHolders: RoleHolders = Object.fromEntries(
    outputs
      .filter(
        (other) =>
          other.role !== output?.role && other === holderToRelieve(outputsOfRole(outputs, other.role)),
      )
      .map((holder) => [
        holder.role,
        { name: outputDisplayName(holder), swaps: output !== undefined && holder.displayId !== null },
      ]),
  );

  // `UNASSIGNED` means that the screen is not to be used, so it goes to the store directly and
  // involves no other screen. Any other role may already have a holder, which is why it goes
  // through the swap. Both take the display's id, because there may be no output yet.
  function changeRole(role: ScreenRole): void {
    logger.debug('Role change requested', { displayId: display.id, role });
    if (role === 'UNASSIGNED') setScreenToDontUse(display.id);
    else assignRoleWithSwap(display.id, role);
  }

  // The name field can hand back an empty string, and the screen then gets its display label
  // again. The settings menu and the switch need an output id, so they are absent until there is
  // an output. The primary display gets no flash button, and its role picker is disabled.
  return (
    <li
      aria-label={`Screen ${number}`}
      className={cn(
        'min-w-0 overflow-hidden rounded-lg border bg-surface-2',
        isExiting ? 'screen-tile--exiting animate-sink-out' : 'screen-tile--entering animate-rise-in',
      )}
    >
      <div className="relative grid aspect-video place-items-center border-b bg-surface-0">
        <span className="flex" style={{ color: roleInfo(liveRole ?? 'UNASSIGNED').color }}>
          <Icon icon={display.isPrimary || display.isInternal ? Laptop : Monitor} size={40} />
        </span>
        {liveRole && (
          <div aria-hidden className="absolute inset-0 isolate">
            <OutputRolePreview role={liveRole} />
          </div>
        )}

        <span className="absolute top-2 left-2 grid size-6 place-items-center rounded-sm border border-default bg-surface-2 text-caption font-semibold">
          {number}
        </span>
        <div className="absolute inset-x-2 bottom-2 flex">
          {output && <ScreenSettingsMenu outputId={output.id} />}
          {!display.isPrimary && (
            <FlashButton className="ml-auto" onFlash={() => flashScreenNumber(display.id)} />
          )}
        </div>
      </div>

      <div className="flex flex-col gap-2.5 p-3 pt-2">
        <div className="flex items-center gap-3">
          <div className="min-w-0 flex-1">
            <ScreenName
              name={name}
              lockedReason={whyNotRenamable(display, output)}
              onRename={(newName) => output && renameOutput(output.id, newName || display.label)}
            />
            <p className="flex items-center gap-1.5 text-caption text-tertiary">
              <span className={cn('size-1.5 shrink-0 rounded-full', liveRole ? 'bg-success' : 'bg-strong')} />
              <span className="truncate">{statusOf(display, output)}</span>
            </p>
          </div>
          {output && (
            <ToggleSwitch
              label={`Show on ${name}`}
              checked={output.enabled}
              onChange={(enabled) => toggleOutput(output.id, enabled)}
            />
          )}
        </div>

        <ScreenRolePicker
          value={output?.role ?? 'UNASSIGNED'}
          onChange={changeRole}
          holders={roleHolders}
          disabled={display.isPrimary}
        />
      </div>
    </li>
  );
}
