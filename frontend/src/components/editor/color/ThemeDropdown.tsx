/*
 * Lets the user pick a colour theme from a list whose entries show a few of the theme's colours as
 * dots. The caller owns the choice: the active id comes in, the trigger shows that theme, and a
 * pick goes out through `onSelect`. Flyout keeps the open state and hands the list the function
 * that closes it.
 */
import { MenuItem } from '@/components/ui';
import { COLOR_THEMES, colorThemeOf, type ThemeColor } from '@/utils/editor/colorThemes';
import { Flyout } from '../controls/Flyout';
import { SelectTrigger } from '../controls/SelectTrigger';

/**
 * Negative z-indexes lay each dot over the next one, and `isolate` keeps them from sinking behind
 * the surrounding panel.
 */
function ColorDots({ colors }: { colors: ThemeColor[] }) {
  return (
    <span className="isolate flex shrink-0 -space-x-1.5">
      {colors.map(({ hex, label }, index) => (
        <span
          key={label}
          data-tooltip={label}
          style={{ background: hex, zIndex: -index }}
          className="size-4 rounded-full inset-ring inset-ring-strong"
        />
      ))}
    </span>
  );
}

export function ThemeDropdown({
  activeThemeId,
  onSelect,
}: {
  activeThemeId: string | undefined;
  onSelect(id: string): void;
}) {
  // Must be an entry of COLOR_THEMES itself, because the list marks its choice by identity.
  const active = colorThemeOf(activeThemeId);

  return (
    <div className="flex flex-col gap-1.5">
      <span className="eyebrow">Theme</span>
      <Flyout
        role="listbox"
        ariaLabel="Color theme"
        maxHeight={280}
        trigger={(trigger) => (
          <SelectTrigger {...trigger} aria-label={`Theme: ${active.name}`}>
            <ColorDots colors={active.colors.slice(0, 4)} />
            <span className="truncate">{active.name}</span>
          </SelectTrigger>
        )}
      >
        {(close) =>
          COLOR_THEMES.map((theme) => (
            <MenuItem
              key={theme.id}
              role="option"
              icon={<ColorDots colors={theme.colors.slice(0, 5)} />}
              subtitle={theme.description}
              checked={theme === active}
              onClick={() => {
                onSelect(theme.id);
                close();
              }}
            >
              {theme.name}
            </MenuItem>
          ))
        }
      </Flyout>
    </div>
  );
}
