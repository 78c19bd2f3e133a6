/*
 * Shows the open song version on a button, with a menu to switch, copy, rename or delete versions
 * and to choose the one used when the song is added. The song and its version come in through
 * `open`, and the choices go through `run` to the version services. The only state kept here is
 * whether the menu is open.
 */
import { ORIGINAL_VERSION_ID, songVersionsOf } from '@shared/song/versions';
import { ChevronDown, Layers, ListPlus, Pencil, Plus, ToggleLeft, ToggleRight, Trash2 } from 'lucide-react';
import { useRef, useState } from 'react';
import { Badge, Button, cn, Icon, MenuItem, MenuSeparator, Popover } from '@/components/ui';
import { defaultVersionIdOf, toggleUseWhenAdded } from '@/services/songs/songVersions';
import {
  copyOpenVersion,
  deleteOpenVersion,
  type OpenVersion,
  renameOpenVersion,
  switchVersion,
} from '@/services/songs/versionCommands';
import { VersionOrderStrip } from '../../sections/VersionOrderStrip';

export function VersionDropdown({ open }: { open: OpenVersion }) {
  const [isMenuOpen, setMenuOpen] = useState(false);
  // Shared by the button and the popover, which ties the menu to its trigger.
  const triggerRef = useRef<HTMLButtonElement>(null);

  // `active` is the version in the editor and need not be the default one. In the list the check
  // mark follows the active version, while the "Used when added" badge follows the default.
  const { song, version: active } = open;
  const defaultVersionId = defaultVersionIdOf(song);
  // The original can be copied and renamed from this menu, but its Delete entry is left out.
  const isOriginal = active.id === ORIGINAL_VERSION_ID;
  // Sets the toggle at the end of the menu. For the original the toggle is disabled while it is
  // on, so there it can be switched on but not off.
  const isUsedWhenAdded = active.id === defaultVersionId;
  // The button's width is capped, so a long name may not fit; the label and the tooltip carry it
  // in full.
  const label = `Song version: ${active.name}`;

  // Makes the click handler of a menu entry. The menu closes before the command starts, and the
  // result is not awaited, so an async command goes on after the handler has returned. Commands
  // that need just the open version are passed as they are, like `copyOpenVersion`; those with
  // other arguments, like `switchVersion`, come wrapped in a function that ignores the parameter.
  const run = (command: (open: OpenVersion) => unknown) => () => {
    setMenuOpen(false);
    command(open);
  };

  return (
    <>
      <Button
        ref={triggerRef}
        variant="secondary"
        size="sm"
        icon={Layers}
        rightIcon={
          <ChevronDown size={14} className={cn('transition-transform', isMenuOpen && 'rotate-180')} />
        }
        aria-label={label}
        title={label}
        aria-haspopup="menu"
        aria-expanded={isMenuOpen}
        data-tour="lyriceditor.version-dropdown"
        onClick={() => setMenuOpen(!isMenuOpen)}
        className="max-w-52"
      >
        {active.name}
      </Button>

      <Popover
        isOpen={isMenuOpen}
        onClose={() => setMenuOpen(false)}
        triggerRef={triggerRef}
        role="menu"
        ariaLabel="Song versions"
        minWidth={340}
        maxHeight={480}
        panelClassName="p-1"
      >
        {songVersionsOf(song).map(({ id, name, madeByClash }) => (
          <MenuItem
            key={id}
            checked={id === active.id}
            title={name}
            onClick={run(() => switchVersion(open, id))}
            className="py-1.5"
            subtitle={
              <span className="mt-1 flex flex-col gap-1">
                <VersionOrderStrip song={song} versionId={id} />
                {madeByClash && 'Made when two computers changed this song at the same time.'}
              </span>
            }
          >
            <span className="flex items-center gap-2">
              <span className="truncate">{name}</span>
              {id === defaultVersionId && <Badge>Used when added</Badge>}
            </span>
          </MenuItem>
        ))}

        <MenuSeparator />
        <MenuItem icon={Plus} data-tour="lyriceditor.version-new" onClick={run(copyOpenVersion)}>
          New version…
        </MenuItem>
        <MenuItem
          icon={Pencil}
          title={`Rename ${active.name}`}
          data-tour="lyriceditor.version-rename"
          onClick={run(renameOpenVersion)}
        >
          Rename {active.name}…
        </MenuItem>
        {!isOriginal && (
          <MenuItem
            danger
            icon={Trash2}
            title={`Delete ${active.name}`}
            data-tour="lyriceditor.version-delete"
            onClick={run(deleteOpenVersion)}
          >
            Delete {active.name}
          </MenuItem>
        )}

        <MenuSeparator />
        <MenuItem
          role="menuitemcheckbox"
          aria-checked={isUsedWhenAdded}
          icon={ListPlus}
          disabled={isOriginal && isUsedWhenAdded}
          data-tour="lyriceditor.version-use-when-added"
          onClick={run(() => toggleUseWhenAdded(song.id, active.id))}
          trailing={
            <Icon
              icon={isUsedWhenAdded ? ToggleRight : ToggleLeft}
              size={22}
              className={cn(isUsedWhenAdded && 'text-accent-text')}
            />
          }
        >
          Use when added
        </MenuItem>
      </Popover>
    </>
  );
}
