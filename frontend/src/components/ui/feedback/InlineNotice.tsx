/*
 * Draws a tinted box with a message and, for each tone but neutral, a matching icon beside it.
 */
import { CircleAlert, CircleCheck, Info, TriangleAlert } from 'lucide-react';
import type { ComponentProps } from 'react';
import { cn } from '../cn';
import { Icon } from '../display/Icon';

/**
 * Needs an entry for every tone in TINT except `neutral`, since the tone is used directly as the
 * key.
 */
export const STATUS_GLYPH = { success: CircleCheck, info: Info, warning: TriangleAlert, error: CircleAlert };

const TINT = {
  neutral: 'bg-surface-2',
  info: 'border-info/20 bg-info/8',
  success: 'border-success/20 bg-success/8',
  warning: 'border-warning/20 bg-warning/8',
  error: 'border-error/20 bg-error/8',
};

export function InlineNotice({
  tone = 'neutral',
  className,
  children,
  ...rest
}: ComponentProps<'div'> & { tone?: keyof typeof TINT }) {
  // No role is set here; a caller who wants the notice announced passes one through the other
  // props.
  return (
    <div
      {...rest}
      className={cn(
        'flex gap-2 rounded-md border px-3 py-2.5 text-caption text-secondary',
        TINT[tone],
        className,
      )}
    >
      {tone !== 'neutral' && <Icon icon={STATUS_GLYPH[tone]} status={tone} size={14} className="mt-px" />}
      <div className="min-w-0 flex-1">{children}</div>
    </div>
  );
}
