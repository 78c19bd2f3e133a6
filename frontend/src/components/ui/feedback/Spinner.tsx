/*
 * Draws a turning icon in a status region, with the label there for screen readers alone. Size and
 * colour come from lookup tables, and two flags stretch the region over its container or the whole
 * window with the icon kept in the middle.
 */
import { LoaderCircle } from 'lucide-react';
import { cn } from '../cn';

const SIZE = { xs: 12, sm: 16, md: 24, lg: 32, xl: 48 };
/**
 * 'current' adds no class, so the icon takes the text colour around it.
 */
const COLOR = { primary: 'text-accent-text', secondary: 'text-secondary', white: 'text-white', current: '' };

interface SpinnerProps {
  size?: keyof typeof SIZE;
  color?: keyof typeof COLOR;
  label?: string;
  /** Fills the nearest positioned element. */
  center?: boolean;
  /** Covers the whole window. */
  overlay?: boolean;
  className?: string;
}

export function Spinner({
  size = 'md',
  color = 'primary',
  label = 'Loading...',
  center,
  overlay,
  className,
}: SpinnerProps) {
  return (
    <span
      role="status"
      aria-live="polite"
      className={cn(
        'inline-grid shrink-0 place-items-center',
        COLOR[color],
        center && 'absolute inset-0',
        overlay && 'fixed inset-0 z-(--z-modal) bg-backdrop',
        className,
      )}
    >
      <LoaderCircle aria-hidden size={SIZE[size]} className="motion-safe:animate-spin" />
      <span className="sr-only">{label}</span>
    </span>
  );
}
