import { type ReactNode, useEffect, useRef } from 'react';
import { Button, type ButtonProps } from '@/components/ui';

/** The sunken area in which a row is added or changed. */
export function EditPanel({ children }: { children: ReactNode }) {
  const panel = useRef<HTMLDivElement>(null);

  // "Set it up", at the top of the page, opens one far below.
  useEffect(() => {
    panel.current?.scrollIntoView({ block: 'nearest' });
  }, []);

  return (
    <div ref={panel} className="flex animate-fade-in flex-col gap-3 bg-surface-1 px-4 py-3 text-control">
      {children}
    </div>
  );
}

export function FieldRow({ children }: { children: ReactNode }) {
  return <div className="flex flex-wrap items-start gap-3">{children}</div>;
}

export function Warning({ children }: { children: ReactNode }) {
  return (
    <p role="alert" className="text-caption text-warning">
      {children}
    </p>
  );
}

interface PanelActionsProps {
  cancelLabel?: string;
  onCancel(): void;
  confirm?: ButtonProps;
  /** Shown at the other end of the row. */
  aside?: ReactNode;
}

export function PanelActions({ cancelLabel = 'Cancel', onCancel, confirm, aside }: PanelActionsProps) {
  return (
    <div className="flex items-center justify-end gap-2">
      <span className="mr-auto -ml-2.5">{aside}</span>
      <Button size="sm" variant="ghost" onClick={onCancel}>
        {cancelLabel}
      </Button>
      {confirm && <Button size="sm" {...confirm} />}
    </div>
  );
}
