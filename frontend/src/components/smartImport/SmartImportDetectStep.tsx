/*
 * First step of the import: finds song sources on this computer and hands the chosen songs on. The
 * rows come from a hook that also keeps which sources are wanted. There are two ways out, both
 * through onFound: Continue merges the results of the checked rows, and the folder picker passes
 * on its own scan without them. A picker run that yields nothing keeps the user here, with a
 * message where one is due.
 */
import type { ImportScanResult } from '@shared/import/importedSong';
import { FolderSearch } from 'lucide-react';
import { useState } from 'react';
import { VideoHelpLink } from '@/components/settings/VideoHelpLink';
import { Button, InlineNotice, LoadingState } from '@/components/ui';
import { useImportSources } from '@/hooks/smartImport/useImportSources';
import { nothingFoundText } from '@/services/smartImport/importNoticeText';
import { scanFromPicker } from '@/services/smartImport/SmartImportService';
import { CHOOSE_WHERE, describeRow } from '@/services/smartImport/sourceRow';
import { SmartImportStepLayout } from './SmartImportStepLayout';
import { SourceRowCard } from './SourceRowCard';
import { scrollIntoSight } from './scrollIntoSight';

const TITLE = 'Import from other apps';

interface DetectStepProps {
  onFound(found: ImportScanResult): void;
  onClose(): void;
}

export function SmartImportDetectStep({ onFound, onClose }: DetectStepProps) {
  const { rows, setWanted, resolve } = useImportSources();
  const [isPicking, setIsPicking] = useState(false);
  const [pickerError, setPickerError] = useState('');

  // Three outcomes: songs lead straight to the next step, an empty scan shows why, and a cancelled
  // picker says nothing, since the user chose to stop.
  async function pickFolder() {
    setIsPicking(true);
    // Clears the message of the last try, so an old error doesn't stand beside a new search.
    setPickerError('');
    try {
      const result = await scanFromPicker();
      if (result.songs.length > 0) onFound(result);
      else if (!result.cancelled) setPickerError(nothingFoundText(result.notices));
    } catch {
      setPickerError('Something went wrong looking in that folder. Try again.');
    } finally {
      // Also reached after an error, or the button would keep its loading state and couldn't be
      // used to try again.
      setIsPicking(false);
    }
  }

  // Missing rows mean the search is still going. An empty array is truthy, so it gets past this
  // and shows the page for no apps found.
  if (!rows) {
    return (
      <SmartImportStepLayout title={TITLE} onClose={onClose}>
        <LoadingState label="Looking for other apps on this computer…" />
      </SmartImportStepLayout>
    );
  }

  // describeRow decides what counts as checked, so the songs handed over follow its rule and not a
  // second one kept here.
  const checked = rows.filter((row) => describeRow(row).isChecked);
  // Joins the checked sources in row order: 120 songs from one and 30 from another become a single
  // list of 150. Songs found in both are kept twice at this point.
  const handOver = () =>
    onFound({
      songs: checked.flatMap(({ songs }) => songs),
      notices: checked.flatMap(({ notices }) => notices),
    });

  // With no rows, choosing a folder is the main action. Otherwise it steps aside for Continue,
  // which waits until no row is loading, even an unchecked one, and needs at least one checked
  // row.
  const footer =
    rows.length === 0 ? (
      <Button variant="primary" icon={FolderSearch} loading={isPicking} onClick={pickFolder}>
        Choose folder
      </Button>
    ) : (
      <>
        <Button
          variant="ghost"
          icon={FolderSearch}
          loading={isPicking}
          onClick={pickFolder}
          className="mr-auto"
        >
          Choose a different folder
        </Button>
        <Button
          variant="primary"
          disabled={checked.length === 0 || rows.some(({ isLoading }) => isLoading)}
          onClick={handOver}
        >
          Continue
        </Button>
      </>
    );

  // Sources that still need a folder from the user don't count as found. If there are no others,
  // the subtitle asks where the songs are instead of claiming to have them.
  const foundSome = rows.some(({ source }) => !source.needsFolderPicker);

  return (
    <SmartImportStepLayout
      title={TITLE}
      subtitle={foundSome ? 'We found your songs on this computer.' : 'Choose where your songs are saved.'}
      onClose={onClose}
      footer={footer}
    >
      {pickerError && (
        <div ref={scrollIntoSight}>
          <InlineNotice tone="error" role="alert">
            {pickerError}
          </InlineNotice>
        </div>
      )}

      {rows.length === 0 ? (
        <div className="m-auto flex max-w-96 flex-col items-center gap-4 text-center text-control text-secondary">
          <FolderSearch size={40} strokeWidth={1.5} className="text-tertiary" aria-hidden />
          <p className="text-balance">
            We didn't find another presentation app on this computer. {CHOOSE_WHERE}
          </p>
        </div>
      ) : (
        <ul className="space-y-2">
          {rows.map((row) => (
            <SourceRowCard
              key={row.source.app}
              row={row}
              onWantedChange={(isWanted) => setWanted(row, isWanted)}
              onResolve={() => resolve(row)}
            />
          ))}
        </ul>
      )}

      <p className="mt-auto pt-3 text-caption text-tertiary">
        Works with ProPresenter 6 and 7, EasyWorship 6 and 7, OpenLP, PowerPoint, and CCLI SongSelect.
      </p>
      <VideoHelpLink videoId="import-songs" className="shrink-0 self-start" />
    </SmartImportStepLayout>
  );
}
