/**
 * Maps colour names to Tailwind text classes, with the key types derived from the maps so that a
 * new entry extends its type by itself. The class names stand whole because Tailwind finds classes
 * by scanning source text.
 */
export const TEXT_COLOR = {
  primary: 'text-primary',
  secondary: 'text-secondary',
  tertiary: 'text-tertiary',
  inverse: 'text-inverse',
  inherit: 'text-inherit',
  current: 'text-current',
};

export const CONTENT_COLOR = {
  scripture: 'text-scripture',
  song: 'text-song',
  verse: 'text-verse',
  preset: 'text-preset',
  media: 'text-media',
  slide: 'text-slide',
  mixed: 'text-mixed',
};

/**
 * `danger` and `error` give the same class.
 */
export const STATUS_COLOR = {
  success: 'text-success',
  warning: 'text-warning',
  error: 'text-error',
  danger: 'text-error',
  info: 'text-info',
};

export type TextColor = keyof typeof TEXT_COLOR;
export type ContentKind = keyof typeof CONTENT_COLOR;
export type Status = keyof typeof STATUS_COLOR;
