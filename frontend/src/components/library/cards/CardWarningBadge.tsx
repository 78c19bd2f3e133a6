/*
 * Draws a warning triangle in a circle at a corner, as a plain mark or as a button. The presence
 * of `onClick` decides which, and also where the `aria-label` goes: on the badge when there is no
 * button, otherwise on the button.
 */
import { TriangleAlert } from 'lucide-react';
import { CornerBadge, Icon } from '@/components/ui';

interface CardWarningBadgeProps {
  title: string;
  position: 'top-left' | 'top-right' | 'bottom-left' | 'bottom-right';
  tone?: 'warning' | 'error';
  onClick?(): void;
  'data-tour'?: string;
}

/** A round warning in a card's corner. With `onClick` it is a button, whose press never reaches the card. */
export function CardWarningBadge({ title, tone = 'warning', onClick, ...badge }: CardWarningBadgeProps) {
  const glyph = <Icon icon={TriangleAlert} size={12} />;

  return (
    <CornerBadge
      {...badge}
      {...{ title, tone }}
      shape="circle"
      interactive
      ariaLabel={onClick ? undefined : title}
    >
      {onClick ? (
        <button
          type="button"
          aria-label={title}
          className="grid size-full place-items-center rounded-full"
          onPointerDown={(event) => event.stopPropagation()}
          onClick={(event) => {
            // Both events are stopped because they start different things in a surrounding card:
            // pointer-down can begin a drag, and the click can select.
            event.stopPropagation();
            onClick();
          }}
        >
          {glyph}
        </button>
      ) : (
        glyph
      )}
    </CornerBadge>
  );
}
