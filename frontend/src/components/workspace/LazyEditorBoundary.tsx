import { type ReactNode, useState } from 'react';
import { ResourceErrorBoundary } from '@/components/ui';
import { notifyWarning } from '@/stores/notifications/notify';

/** Around an editor or dialog that loads on demand: a failure closes it, and the next opening loads it anew. */
export function LazyEditorBoundary({
  open,
  onClose,
  children,
}: {
  open: boolean;
  onClose(): void;
  children: ReactNode;
}) {
  const [opening, setOpening] = useState({ open, attempt: 0 });
  if (opening.open !== open) setOpening({ open, attempt: opening.attempt + (open ? 1 : 0) });

  function onError() {
    if (!open) return;

    onClose();
    notifyWarning('Couldn’t open this window. Try again.', {
      id: 'lazy-editor-load-failed',
    });
  }

  return (
    <ResourceErrorBoundary boundaryName="LazyEditor" resetKeys={[opening.attempt]} onError={onError}>
      {children}
    </ResourceErrorBoundary>
  );
}
