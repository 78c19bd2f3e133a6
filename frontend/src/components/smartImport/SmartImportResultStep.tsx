/*
 * Reports how an import ended: one page for an import that broke off, one for an import that ran
 * through. The finished page builds its sentences from the counts in the result, leaves out those
 * that are zero, and picks its icon and main button from the same counts. Titles that failed stay
 * folded away until asked for.
 */
import { countOf } from '@shared/utils/countOf';
import { type ReactNode, useState } from 'react';
import { Button, Icon, STATUS_GLYPH } from '@/components/ui';
import type { ImportSongsResult } from '@/services/smartImport/importSongs';
import { SmartImportStepLayout } from './SmartImportStepLayout';

interface ResultStepProps {
  /** Null when the import stopped before its end. */
  result: ImportSongsResult | null;
  onImportMore(): void;
  onShowSongs(): void;
  onClose(): void;
}

export function SmartImportResultStep({ result, onImportMore, onShowSongs, onClose }: ResultStepProps) {
  // With no result there are no counts to show, so this page offers nothing but Close. The check
  // also has to come before the result is taken apart below.
  if (!result) {
    return (
      <SmartImportStepLayout
        title="Import stopped"
        footer={
          <Button variant="primary" onClick={onClose}>
            Close
          </Button>
        }
      >
        <Outcome status="warning">
          <p>Something went wrong and the import didn't finish. Close this and try again.</p>
        </Outcome>
      </SmartImportStepLayout>
    );
  }

  // imported counts songs and slidesImported counts slides, so one import can produce both
  // sentences.
  const { imported, slidesImported, updated, duplicates, failedTitles } = result;
  // Duplicates and failures don't count as a change: 0 songs, 0 slides and 0 updates with 12
  // duplicates is still true, and the page says there was nothing new.
  const nothingChanged = imported + slidesImported + updated === 0;
  // Failures alone don't make the page a warning. 5 songs added and 2 failed shows success with
  // the failures listed below; 0 added and 2 failed shows the warning.
  const hasFailures = failedTitles.length > 0;

  // The way to the songs is offered only when songs were added or items updated. An import that
  // brought in slides alone ends with Done.
  return (
    <SmartImportStepLayout
      title="Import finished"
      onClose={onClose}
      footer={
        <>
          <Button variant="ghost" onClick={onImportMore}>
            Import more
          </Button>
          {imported + updated > 0 ? (
            <Button variant="primary" onClick={onShowSongs}>
              Show my songs
            </Button>
          ) : (
            <Button variant="primary" onClick={onClose}>
              Done
            </Button>
          )}
        </>
      }
    >
      <Outcome status={nothingChanged && hasFailures ? 'warning' : 'success'}>
        {imported > 0 && <p>{countOf(imported, 'song')} added to your Songs library.</p>}
        {slidesImported > 0 && <p>{countOf(slidesImported, 'slide')} added to your Slides library.</p>}
        {updated > 0 && <p>{countOf(updated, 'existing item')} updated with the latest version.</p>}
        {nothingChanged && !hasFailures && (
          <p>Nothing new to add. Everything you chose was already in your library.</p>
        )}
        {duplicates.length > 0 && (
          <p className="text-secondary">
            {duplicates.length} already in your library, so we skipped{' '}
            {duplicates.length === 1 ? 'it' : 'them'}.
          </p>
        )}
        {hasFailures && <Failures titles={failedTitles} />}
      </Outcome>
    </SmartImportStepLayout>
  );
}

/**
 * The status role makes this a polite live region, so a screen reader can announce the outcome
 * without interrupting.
 */
function Outcome({ status, children }: { status: 'success' | 'warning'; children: ReactNode }) {
  return (
    <div
      role="status"
      className="m-auto flex w-full max-w-96 flex-col items-center gap-1.5 text-center text-control text-primary"
    >
      <Icon icon={STATUS_GLYPH[status]} status={status} size={40} className="mb-3" />
      {children}
    </div>
  );
}

/**
 * The sentence counts every failure, while the list shows each title once: for A, A and B it says
 * 3 and lists 2. Titles serve as React keys, so repeats have to go.
 */
function Failures({ titles }: { titles: string[] }) {
  const [isShown, setIsShown] = useState(false);

  return (
    <>
      <p className="flex items-center gap-1 text-error">
        {titles.length} couldn't be saved.
        <Button variant="text" size="sm" aria-expanded={isShown} onClick={() => setIsShown(!isShown)}>
          {isShown ? 'Hide' : 'Show which'}
        </Button>
      </p>
      {isShown && (
        <ul className="max-h-32 w-full divide-y overflow-y-auto rounded-md border bg-surface-2 text-left text-caption text-secondary">
          {[...new Set(titles)].map((title) => (
            <li key={title} dir="auto" title={title} className="truncate px-2.5 py-1.5">
              {title}
            </li>
          ))}
        </ul>
      )}
    </>
  );
}
