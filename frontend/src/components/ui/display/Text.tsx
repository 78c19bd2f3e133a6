/*
 * Maps typographic settings to an element and a list of classes. Text does that work and stays
 * private to the module; Heading and Badge are presets over it, while Kbd draws its own element
 * with fixed classes. Each of them adds the caller's className last.
 */
import type { ElementType, HTMLAttributes, Ref } from 'react';
import { cn } from '../cn';
import { CONTENT_COLOR, type ContentKind, TEXT_COLOR, type TextColor } from '../colors';

/**
 * Each variant pairs a default tag with a look, so `as` can change the tag while the look stays.
 */
const VARIANTS = {
  display: { element: 'h1', look: 'text-display font-bold tracking-tight' },
  h1: { element: 'h1', look: 'text-h1 font-semibold tracking-tight' },
  h2: { element: 'h2', look: 'text-h2 font-semibold tracking-tight' },
  h3: { element: 'h3', look: 'text-h3 font-semibold tracking-tight' },
  h4: { element: 'h4', look: 'text-h4 font-medium' },
  body: { element: 'p', look: 'text-body font-normal' },
  small: { element: 'small', look: 'text-small font-normal' },
  caption: { element: 'small', look: 'text-caption font-normal' },
} as const;

const WEIGHT = {
  light: 'font-light',
  normal: 'font-normal',
  medium: 'font-medium',
  semibold: 'font-semibold',
  bold: 'font-bold',
};
const ALIGN = { left: 'text-left', center: 'text-center', right: 'text-right', justify: 'text-justify' };
/**
 * Class names are written out whole because Tailwind finds them by scanning source text; one
 * assembled from `lines` would get no CSS.
 */
const CLAMP = { 1: 'line-clamp-1', 2: 'line-clamp-2', 3: 'line-clamp-3' };

interface TextProps extends HTMLAttributes<HTMLElement> {
  ref?: Ref<HTMLElement>;
  variant?: keyof typeof VARIANTS;
  color?: TextColor;
  weight?: keyof typeof WEIGHT;
  align?: keyof typeof ALIGN;
  semantic?: ContentKind;
  truncate?: boolean;
  /** With `truncate`: how many lines to keep. */
  lines?: keyof typeof CLAMP;
  as?: ElementType;
  mono?: boolean;
  uppercase?: boolean;
  underline?: boolean;
  italic?: boolean;
}

function Text({
  variant = 'body',
  color = 'primary',
  weight,
  align = 'left',
  semantic,
  truncate,
  lines,
  as,
  mono,
  uppercase,
  underline,
  italic,
  className,
  ...rest
}: TextProps) {
  // The capital letter matters: JSX would take a lower-case name for a literal HTML tag.
  const Element = as ?? VARIANTS[variant].element;

  // A semantic colour replaces `color` instead of joining it. Truncating without `lines` adds
  // `block`, since an ellipsis does not work on an inline element such as a span.
  return (
    <Element
      {...rest}
      className={cn(
        VARIANTS[variant].look,
        semantic ? CONTENT_COLOR[semantic] : TEXT_COLOR[color],
        weight && WEIGHT[weight],
        ALIGN[align],
        truncate && (lines ? CLAMP[lines] : 'block truncate'),
        { 'font-mono': mono, uppercase, underline, italic },
        className,
      )}
    />
  );
}

/**
 * Level 2 gives variant `h2`, tag and look alike. The variant is set after the spread so that
 * nothing in the props can replace it, yet `as` still passes through to change the tag alone.
 */
export function Heading({ level = 1, ...rest }: Omit<TextProps, 'variant'> & { level?: 1 | 2 | 3 | 4 }) {
  return <Text {...rest} variant={`h${level}`} />;
}

/**
 * A type other than default becomes the semantic colour, which displaces the secondary one, and
 * drops the grey fill. The spread follows the presets, so a caller may change the weight or tag.
 */
export function Badge({
  type = 'default',
  className,
  ...rest
}: TextProps & { type?: 'default' | ContentKind }) {
  return (
    <Text
      as="span"
      variant="caption"
      weight="medium"
      color="secondary"
      semantic={type === 'default' ? undefined : type}
      {...rest}
      className={cn(
        'inline-flex items-center gap-1 rounded-full px-2 py-0.5 whitespace-nowrap',
        type === 'default' && 'bg-surface-3',
        className,
      )}
    />
  );
}

/** A key, as in a list of shortcuts. */
export function Kbd({ className, ...rest }: HTMLAttributes<HTMLElement>) {
  return (
    <kbd
      {...rest}
      className={cn(
        'inline-grid h-5 min-w-5 place-items-center rounded-xs border border-default bg-surface-2 px-1 font-sans text-caption text-secondary',
        className,
      )}
    />
  );
}
