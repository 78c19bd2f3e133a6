/*
 * Shows a screen's name as a button that opens a menu for hiding and showing layer types on that
 * screen. The hidden types come from a shared store keyed by screen, and the warning dot, the
 * disabled items and the check marks all derive from that one set. Choices call store actions and
 * the new set flows back through the hook, so no copy of it is kept here. How the menu was opened
 * is remembered, because it decides whether the popover takes the keyboard focus.
 */
import { LAYER_TYPES, type LayerType } from '@shared/frames/layerType';
import type { OutputRole } from '@shared/frames/outputRole';
import {
  ChevronDown,
  Eye,
  EyeOff,
  Image,
  type LucideIcon,
  Shapes,
  SquareCheck,
  SquareX,
  Type,
} from 'lucide-react';
import { useRef, useState } from 'react';
import { cn, MenuItem, MenuSeparator, menuItemClassName, Popover } from '@/components/ui';
import { leaveKeysToService } from '@/services/commands/leaveKeysToService';
import { hidesEverything, useHiddenLayersStore, useHiddenTypes } from '@/stores/live/hiddenLayersStore';
import type { ScreenLabelPosition } from '@/stores/settings/settings';

/**
 * The class names are written out whole because Tailwind finds them by scanning the source; names
 * assembled from the position would get no styles.
 */
const CORNERS: Record<ScreenLabelPosition, string> = {
  'top-left': 'top-1.5 left-1.5',
  'top-right': 'top-1.5 right-1.5',
  'bottom-left': 'bottom-1.5 left-1.5',
  'bottom-right': 'right-1.5 bottom-1.5',
};

/**
 * The Record type demands an entry for each layer type, so adding one fails to compile until it
 * has a label and a glyph here. The order of the rows comes from LAYER_TYPES, not from this
 * object.
 */
const LAYERS: Record<LayerType, { label: string; Glyph: LucideIcon }> = {
  text: { label: 'Text', Glyph: Type },
  media: { label: 'Photos and videos', Glyph: Image },
  graphics: { label: 'Shapes', Glyph: Shapes },
};

interface ScreenLabelMenuProps {
  label: string;
  /**
   * The key under which hidden layers are stored; a choice in this menu changes this screen's
   * entry.
   */
  screenId: OutputRole;
  position: ScreenLabelPosition;
  isLarge: boolean;
}

/** A screen's name, and behind it the menu that takes kinds of content off that screen. */
export function ScreenLabelMenu({ label, screenId, position, isLarge }: ScreenLabelMenuProps) {
  const triggerRef = useRef<HTMLButtonElement>(null);
  const [isOpen, setIsOpen] = useState(false);
  // Kept in state because the popover needs it on renders after the click that opened it.
  const [isByKeyboard, setByKeyboard] = useState(false);
  // The subscription that renders the menu again after a choice. An empty set disables "Show all",
  // and a set that hides everything disables "Clear all".
  const hiddenTypes = useHiddenTypes(screenId);
  // Only the actions are read here, so no subscription is needed. Reading the hidden types this
  // way would leave the dot and the check marks stale.
  const { hideAll, showAll, toggleType } = useHiddenLayersStore.getState();

  return (
    <>
      <button
        ref={triggerRef}
        type="button"
        aria-haspopup="menu"
        aria-expanded={isOpen}
        data-tour="livepreview.screen-menu"
        className={cn(
          'absolute flex max-w-[85%] cursor-pointer items-center gap-1 rounded-full bg-screen/70 font-medium text-on-color ring-1 ring-on-color/20 transition hover:bg-screen',
          isLarge ? 'h-7 px-3 text-caption' : 'h-5 px-2 text-micro',
          CORNERS[position],
        )}
        onClick={({ detail }) => {
          // A button pressed with Enter or Space fires a click whose detail is 0, while a mouse
          // click counts from 1. Both setters run in one handler, so React batches them and the
          // popover opens already knowing whether to take the focus.
          setByKeyboard(detail === 0);
          setIsOpen(!isOpen);
        }}
      >
        <span className="truncate">{label}</span>
        <ChevronDown
          size={12}
          className={cn('shrink-0 transition duration-(--anim-fast)', isOpen && 'rotate-180')}
        />
        {hiddenTypes.size > 0 && (
          <span
            data-theme="dark"
            data-tooltip="A layer is cleared on this screen"
            className="-top-0.5 -right-0.5 absolute size-2 rounded-full bg-warning"
          />
        )}
      </button>

      <Popover
        isOpen={isOpen}
        onClose={() => setIsOpen(false)}
        triggerRef={triggerRef}
        role="menu"
        // Opened by mouse, it leaves the keys to the service: Space would press "Clear all" in the middle of a song.
        takesFocus={isByKeyboard}
        ariaLabel="Clear layers"
        minWidth={208}
        maxHeight={260}
        panelClassName="p-1"
      >
        {/* It stays open after a choice by mouse, and the next key is for the service. */}
        <div role="none" onMouseDown={leaveKeysToService}>
          <MenuItem
            icon={EyeOff}
            data-tour="livepreview.screen-menu-clear-all"
            disabled={hidesEverything(hiddenTypes)}
            onClick={() => hideAll(screenId)}
          >
            Clear all
          </MenuItem>
          <MenuItem
            icon={Eye}
            data-tour="livepreview.screen-menu-show-all"
            disabled={hiddenTypes.size === 0}
            onClick={() => showAll(screenId)}
          >
            Show all
          </MenuItem>
          <MenuSeparator />
          {LAYER_TYPES.map((type) => (
            <LayerToggleRow
              key={type}
              type={type}
              isVisible={!hiddenTypes.has(type)}
              onToggle={() => toggleType(screenId, type)}
            />
          ))}
        </div>
      </Popover>
    </>
  );
}

/**
 * One row per layer type. It holds no state: the check mark, the strike-through and aria-checked
 * all follow isVisible, and a click only calls onToggle.
 */
function LayerToggleRow({
  type,
  isVisible,
  onToggle,
}: {
  type: LayerType;
  /**
   * Checked means shown, the reverse of the store, which records what is hidden.
   */
  isVisible: boolean;
  onToggle(): void;
}) {
  const { label, Glyph } = LAYERS[type];

  return (
    <button
      type="button"
      role="menuitemcheckbox"
      aria-checked={isVisible}
      className={menuItemClassName()}
      onClick={onToggle}
    >
      {isVisible ? (
        <SquareCheck size={16} className="text-accent-text" />
      ) : (
        <SquareX size={16} className="text-warning" />
      )}
      <span className={cn('flex-1', !isVisible && 'text-tertiary line-through')}>{label}</span>
      <Glyph size={14} className="text-tertiary" />
    </button>
  );
}
