/*
 * Shows an alert with a retry button where a part of the editor has failed.
 */
import { TriangleAlert } from 'lucide-react';
import { Button, EmptyState } from '@/components/ui';

/**
 * The keys are also the type of `context`, so adding an entry here is enough to let callers name
 * it.
 */
const TEXTS = {
  canvas: { title: 'Canvas Error', description: 'The canvas encountered an issue. Click retry to recover.' },
  editor: {
    title: 'Editor Error',
    description: 'The editor encountered an issue. Your work may be preserved.',
  },
};

export function EditorErrorPanel({ context, onRetry }: { context: keyof typeof TEXTS; onRetry(): void }) {
  return (
    <div role="alert" className="grid size-full flex-1 place-items-center bg-surface-1">
      <EmptyState
        icon={TriangleAlert}
        {...TEXTS[context]}
        action={
          <Button variant="secondary" size="sm" onClick={onRetry}>
            Retry
          </Button>
        }
      />
    </div>
  );
}
