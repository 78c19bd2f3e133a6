/*
 * Draws one import source as a list item with a leading mark, a status text, any notices and at
 * most one button. What the row may do is worked out by describeRow from the row itself, and the
 * card keeps no state, so checking and resolving go back to the parent through callbacks.
 */
import { Folder, RotateCw, TriangleAlert } from 'lucide-react';
import { Button, Checkbox, cn, Icon, Spinner } from '@/components/ui';
import { importNoticeTexts } from '@/services/smartImport/importNoticeText';
import { describeRow, type SourceRow } from '@/services/smartImport/sourceRow';

export const POWERPOINT_HINT =
  'PowerPoint files bring their words only. Each file becomes one song or one set of slides.';

interface SourceRowCardProps {
  row: SourceRow;
  onWantedChange(isWanted: boolean): void;
  /**
   * Serves both buttons, "Try again" and "Choose folder". The card does not say which was pressed,
   * so the parent must tell from the row.
   */
  onResolve(): void;
}

export function SourceRowCard({ row, onWantedChange, onResolve }: SourceRowCardProps) {
  const { isImportable, isChecked, hasFailed, action, status } = describeRow(row);
  const { app, label } = row.source;

  // The order matters: a loading row shows the spinner even if it could be imported, and an
  // importable row keeps its checkbox even if it has failed. The warning sign and the folder are
  // left for rows that cannot be checked.
  function mark() {
    if (row.isLoading) return <Spinner size="sm" color="secondary" />;
    if (isImportable) return <Checkbox checked={isChecked} onChange={onWantedChange} aria-label={label} />;
    return hasFailed ? (
      <Icon icon={TriangleAlert} status="warning" size={16} />
    ) : (
      <Folder size={16} className="text-tertiary" aria-hidden />
    );
  }

  return (
    <li
      aria-label={label}
      className={cn(
        'flex items-start gap-3 rounded-lg border p-3 transition-colors',
        isChecked ? 'border-accent/50 bg-accent-soft' : 'bg-surface-2',
      )}
    >
      <span className="flex size-5 shrink-0 items-center justify-center">{mark()}</span>

      <div className="min-w-0 flex-1 space-y-0.5 text-caption">
        <p className="font-medium text-control text-primary">{label}</p>
        <p className={hasFailed ? 'text-warning' : 'text-secondary'}>{status}</p>
        {row.notices.length > 0 && <p className="text-warning">{importNoticeTexts(row.notices).join(' ')}</p>}
        {app === 'pptx' && <p className="text-tertiary">{POWERPOINT_HINT}</p>}
      </div>

      {action && (
        <Button
          size="sm"
          variant="secondary"
          icon={action === 'retry' ? RotateCw : undefined}
          onClick={onResolve}
          className="shrink-0"
        >
          {action === 'retry' ? 'Try again' : 'Choose folder'}
        </Button>
      )}
    </li>
  );
}
