/*
 * Gives the import steps a common frame: a heading, a scrolling body and an optional footer that
 * stays in place below it. On mount it moves the keyboard focus into the body.
 */
import { X } from 'lucide-react';
import { type ReactNode, useEffect, useRef } from 'react';
import { Heading, IconButton } from '@/components/ui';

interface StepLayoutProps {
  title: string;
  subtitle?: string;
  /**
   * Without it no Close button is drawn, which is how a step keeps the user from leaving by the
   * header.
   */
  onClose?(): void;
  footer?: ReactNode;
  children: ReactNode;
}

export function SmartImportStepLayout({ title, subtitle, onClose, footer, children }: StepLayoutProps) {
  // The element carries tabIndex -1, so the script can focus it while Tab passes it by. Without
  // that attribute, focus() on a plain div would do nothing.
  const body = useRef<HTMLDivElement>(null);

  // The button that led here went with the step before, and the keyboard would fall back to the workspace.
  useEffect(() => body.current?.focus(), []);

  return (
    <div className="flex min-h-0 flex-1 animate-fade-in flex-col">
      <div className="flex items-start gap-4 px-5 pt-5 pb-3">
        <div className="min-w-0 flex-1">
          <Heading level={3} as="h2">
            {title}
          </Heading>
          {subtitle && <p className="mt-1 text-secondary text-small">{subtitle}</p>}
        </div>
        {onClose && (
          <IconButton
            icon={X}
            size="sm"
            label="Close"
            title=""
            onClick={onClose}
            className="-mt-0.5 -mr-1.5"
          />
        )}
      </div>

      <div
        ref={body}
        tabIndex={-1}
        className="flex min-h-0 flex-1 flex-col gap-2 overflow-y-auto px-5 pt-1 pb-5 outline-none"
      >
        {children}
      </div>

      {footer && (
        <div className="flex items-center justify-end gap-3 border-t bg-surface-2/60 px-5 py-3">{footer}</div>
      )}
    </div>
  );
}
