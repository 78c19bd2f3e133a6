/*
 * A button that opens the transition picker in a popover and carries a dot when the text length
 * differs from the default. Only the open state lives here; the picker and the dot both read the
 * shared store, so a change in the popover shows on the button at once.
 */
import { Blend, ChevronDown } from 'lucide-react';
import { useRef, useState } from 'react';
import { Button, cn, Popover } from '@/components/ui';
import { DEFAULT_TRANSITIONS, useTransitionsStore } from '@/stores/live/transitionsStore';
import { TransitionPicker } from './TransitionPicker';

export function TransitionsButton({ className }: { className?: string }) {
  // Shared by the button and the popover, which receives it as its trigger.
  const triggerRef = useRef<HTMLButtonElement>(null);
  const [isOpen, setIsOpen] = useState(false);
  // The selector yields a boolean, so dragging a slider renders this button again only when the
  // answer flips, not for each new length.
  const isCustom = useTransitionsStore((state) => state.durationMs !== DEFAULT_TRANSITIONS.durationMs);

  return (
    <>
      <Button
        ref={triggerRef}
        size="sm"
        variant="ghost"
        icon={Blend}
        rightIcon={ChevronDown}
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        data-tour="timeline.transitions"
        className={cn(
          'relative [&>svg:last-of-type]:transition aria-expanded:[&>svg:last-of-type]:rotate-180',
          className,
        )}
        onClick={(event) => {
          // Keeps the click from also reaching handlers on the elements around this button.
          event.stopPropagation();
          setIsOpen(!isOpen);
        }}
      >
        {/* A narrow panel keeps its room for Undo and Redo. */}
        <span className="@max-[440px]:sr-only">Transitions</span>
        {isCustom && (
          <span
            data-tooltip="Custom settings applied"
            className="absolute top-0 right-0 size-2 rounded-full bg-accent"
          />
        )}
      </Button>

      <Popover
        isOpen={isOpen}
        onClose={() => setIsOpen(false)}
        triggerRef={triggerRef}
        ariaLabel="Transitions"
        minWidth={296}
        align="end"
      >
        <TransitionPicker />
      </Popover>
    </>
  );
}
