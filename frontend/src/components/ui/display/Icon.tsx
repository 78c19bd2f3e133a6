/*
 * Draws one icon in one of three ways: inside a button when a click handler is given, as the
 * caller's own element unchanged, or as a glyph with size, stroke and colour classes. The button
 * case draws the component again without the handler, so the other two cases then decide what
 * appears inside it.
 */
import type { LucideIcon } from 'lucide-react';
import { isValidElement, type ReactElement } from 'react';
import { cn } from '../cn';
import {
  CONTENT_COLOR,
  type ContentKind,
  STATUS_COLOR,
  type Status,
  TEXT_COLOR,
  type TextColor,
} from '../colors';

/** A glyph of the icon set, which the kit sizes, or an element that is drawn as it is. */
export type IconSource = LucideIcon | ReactElement;

const ICON_SIZE = { xs: 12, sm: 16, md: 20, lg: 24, xl: 32 };

export interface IconProps {
  icon: IconSource;
  size?: keyof typeof ICON_SIZE | number;
  color?: TextColor;
  semantic?: ContentKind;
  status?: Status;
  label?: string;
  onClick?(): void;
  className?: string;
}

export function Icon({
  icon,
  size = 'md',
  color = 'current',
  semantic,
  status,
  label,
  onClick,
  className,
}: IconProps) {
  // The label names the button and is not passed to the inner icon, so a glyph in there is marked
  // hidden and the name is not repeated.
  if (onClick) {
    return (
      <button
        type="button"
        aria-label={label}
        onClick={onClick}
        className="rounded-xs transition hover:opacity-70 active:scale-95"
      >
        <Icon {...{ icon, size, color, semantic, status, className }} />
      </button>
    );
  }
  // An element leaves here before size, colours, label or className are read, so none of them
  // affects it.
  if (isElement(icon)) return icon;

  const Glyph = icon;
  return (
    <Glyph
      size={typeof size === 'number' ? size : ICON_SIZE[size]}
      strokeWidth={1.75}
      role={label ? 'img' : undefined}
      aria-label={label}
      aria-hidden={!label}
      className={cn(
        'shrink-0',
        TEXT_COLOR[color],
        status && STATUS_COLOR[status],
        semantic && CONTENT_COLOR[semantic],
        className,
      )}
    />
  );
}

function isElement(icon: IconSource): icon is ReactElement {
  return isValidElement(icon);
}
