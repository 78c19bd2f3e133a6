/*
 * Shows how far a running import has come, purely from its props.
 */
import { ProgressBar } from '@/components/ui';
import type { ImportProgress } from '@/services/smartImport/importSongs';
import { SmartImportStepLayout } from './SmartImportStepLayout';

/**
 * Passes no onClose to the layout, so there is no Close button during the import. The title line
 * has a fixed height, which keeps the page from jumping when a title is empty.
 */
export function SmartImportProgressStep({ current, total, title }: ImportProgress) {
  return (
    <SmartImportStepLayout title="Importing">
      <div className="m-auto flex w-full max-w-80 flex-col gap-3 text-center">
        <p className="font-semibold text-3xl text-primary tabular-nums">
          {current} of {total}
        </p>
        <ProgressBar label="Import progress" value={current} max={total} />
        <p className="h-5 truncate text-control text-secondary">{title}</p>
        <p className="text-caption text-tertiary">Keep Orvane open until this finishes.</p>
      </div>
    </SmartImportStepLayout>
  );
}
