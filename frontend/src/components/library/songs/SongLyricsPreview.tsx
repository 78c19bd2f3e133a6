/*
 * Shows every slide of a song in a popover placed by its card's rectangle, below a header that
 * stays in view while the words scroll. The two pointer handlers are gathered by the rest
 * parameter and put on the inner div, so the owner learns when the pointer moves onto the preview
 * or off it.
 */
import { formatSectionLabel } from '@shared/song/sectionLabels';
import type { SongData } from '@shared/song/song';
import { Pencil } from 'lucide-react';
import { Button, Popover } from '@/components/ui';

interface SongLyricsPreviewProps {
  song: SongData;
  anchorRect: DOMRect;
  onEdit(): void;
  onClose(): void;
  onPointerEnter(): void;
  onPointerLeave(): void;
}

/** A song's words, beside its card. */
export function SongLyricsPreview({ song, anchorRect, onEdit, onClose, ...pointer }: SongLyricsPreviewProps) {
  const title = song.title || 'Untitled';

  // The height limit is taken from the window at render: 900 pixels give 540. Each heading takes
  // the first that is not empty of section label, custom label and position, so a third slide with
  // neither label reads "Slide 3".
  return (
    <Popover
      isOpen
      passive
      {...{ anchorRect, onClose }}
      placement="right"
      minWidth={320}
      maxHeight={Math.round(innerHeight * 0.6)}
      dismissOnOutsideClick={false}
      ariaLabel={`${title} lyrics`}
    >
      <div {...pointer}>
        <div className="sticky top-0 flex items-center justify-between gap-3 border-b bg-raised py-2 pr-2 pl-3.5">
          <h3 dir="auto" className="truncate text-control font-semibold">
            {title}
          </h3>
          <Button
            size="sm"
            variant="ghost"
            icon={Pencil}
            data-tour="mediabrowser.song-preview-edit"
            onClick={onEdit}
          >
            Edit
          </Button>
        </div>

        {song.slides.map(({ id, section, sectionNumber, customLabel, lines }, index) => (
          <div key={id} className="px-3.5 pt-3 last:pb-3.5">
            <h4 className="eyebrow mb-0.5">
              {formatSectionLabel(section, sectionNumber) || customLabel || `Slide ${index + 1}`}
            </h4>
            <p className="own-direction text-control whitespace-pre-line text-secondary">
              {lines.join('\n')}
            </p>
          </div>
        ))}
      </div>
    </Popover>
  );
}
