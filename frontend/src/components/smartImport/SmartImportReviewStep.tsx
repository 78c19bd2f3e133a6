/*
 * Lets the user choose which scanned items to import, in one group for songs and one for slides. A
 * single set holds the selection for both groups, and the summary, the import button and the
 * preview of new, known and updated songs all follow from it. Nothing is written here: the chosen
 * items go to onImport.
 */
import { type ImportedSong, type ImportScanResult, isSongItem } from '@shared/import/importedSong';
import { countOf } from '@shared/utils/countOf';
import { ArrowLeft } from 'lucide-react';
import { useMemo, useState } from 'react';
import { Button, InlineNotice } from '@/components/ui';
import { useImportPreview } from '@/hooks/smartImport/useImportPreview';
import { importNoticeTexts } from '@/services/smartImport/importNoticeText';
import type { ImportPreview } from '@/services/smartImport/importSongs';
import { ReviewGroup } from './ReviewGroup';
import { SmartImportStepLayout } from './SmartImportStepLayout';
import { POWERPOINT_HINT } from './SourceRowCard';

interface ReviewStepProps {
  found: ImportScanResult;
  onImport(items: ImportedSong[]): void;
  onBack(): void;
  onClose(): void;
}

export function SmartImportReviewStep({
  found: { songs: items, notices },
  onImport,
  onBack,
  onClose,
}: ReviewStepProps) {
  // Starts with every item selected. The initialiser runs on mount only, so a different scan needs
  // a fresh mount of this step to be selected in full.
  const [selected, setSelected] = useState<ReadonlySet<ImportedSong>>(() => new Set(items));
  // Memoised so the preview hook gets the same array until the items or the selection change.
  // Slides are left out, as the preview speaks of songs.
  const chosenSongs = useMemo(
    () => items.filter((item) => isSongItem(item) && selected.has(item)),
    [items, selected],
  );
  const preview = previewText(useImportPreview(chosenSongs));

  // The selection holds nothing but scanned items, so whatever isn't a song is a slide: 10
  // selected with 7 songs leaves 3.
  const deckCount = selected.size - chosenSongs.length;
  // A count of zero gives false and is filtered out, so the text reads "7 songs and 3 slides",
  // just "7 songs", or nothing.
  const summary = [
    chosenSongs.length > 0 && countOf(chosenSongs.length, 'song'),
    deckCount > 0 && countOf(deckCount, 'slide'),
  ]
    .filter(Boolean)
    .join(' and ');

  const selection = {
    selected,
    // union and difference return new sets, which React needs to notice the change; altering the
    // old set in place would not redraw. Adding an item that is already selected does no harm.
    onSelect: (changed: ImportedSong[], isSelected: boolean) =>
      setSelected(isSelected ? selected.union(new Set(changed)) : selected.difference(new Set(changed))),
  };

  // On import the items are filtered by the selection instead of reading the set, which keeps the
  // order of the scan, not the order of ticking.
  return (
    <SmartImportStepLayout
      title="Choose what to import"
      subtitle="Everything is checked. Uncheck anything you want to leave behind."
      onClose={onClose}
      footer={
        <>
          <Button variant="ghost" icon={ArrowLeft} onClick={onBack} className="mr-auto">
            Back
          </Button>
          <span className="text-caption text-secondary">{summary}</span>
          <Button
            variant="primary"
            disabled={selected.size === 0}
            onClick={() => onImport(items.filter((item) => selected.has(item)))}
          >
            Import {selected.size}
          </Button>
        </>
      }
    >
      {notices.length > 0 && (
        <InlineNotice tone="warning">
          {importNoticeTexts(notices).map((text) => (
            <p key={text} className="not-first:mt-1">
              {text}
            </p>
          ))}
        </InlineNotice>
      )}
      {items.some(({ sourceApp }) => sourceApp === 'pptx') && (
        <InlineNotice tone="info">{POWERPOINT_HINT}</InlineNotice>
      )}

      <ReviewGroup
        name="Songs"
        description="These go to your Songs library."
        items={items.filter(isSongItem)}
        {...selection}
      />
      <ReviewGroup
        name="Slides"
        description="Readings, announcements and the like go to your Slides library."
        items={items.filter((item) => !isSongItem(item))}
        {...selection}
      />

      <p aria-live="polite" className="pt-1 text-caption text-secondary">
        {preview}
      </p>
    </SmartImportStepLayout>
  );
}

/**
 * Gives an empty string when there is no preview or each count is zero, so the live region stays
 * silent.
 */
function previewText(preview: ImportPreview | null): string {
  if (!preview) return '';

  // The keys are the words shown to the user, and their order here is the order in the sentence.
  const counts = {
    new: preview.new,
    'you already have': preview['already-have'],
    'will be updated': preview.refresh,
  };
  // Zero counts vanish through the empty array: 5 new, 0 known and 2 to refresh become "Songs: 5
  // new, 2 will be updated."
  const parts = Object.entries(counts).flatMap(([words, count]) => (count > 0 ? `${count} ${words}` : []));
  return parts.length > 0 ? `Songs: ${parts.join(', ')}.` : '';
}
