/*
 * Draws a card's picture and the marks laid over it: the edit hint, type badge, colour label and
 * media state. A built-in preset gets a plain thumbnail, any other a picture that plays while the
 * card is hovered. The hover styles answer to the `group` class on the root of PresetCard, so they
 * need that ancestor.
 */
import { cssColorOf } from '@shared/color/color';
import { isBuiltInPresetId } from '@shared/presets/builtIn/builtInIds';
import type { CatalogEntry } from '@shared/presets/library/presetMetadata';
import { LoaderCircle, Pencil } from 'lucide-react';
import { PresetPickerBadge } from '@/components/presets/picker/PresetPickerBadge';
import { PresetThumbnail } from '@/components/presets/picker/PresetThumbnail';
import { PresetPicture } from '@/components/thumbnails/PresetPicture';
import { CornerBadge, cn, Icon } from '@/components/ui';
import { usePreparingMediaBadge } from '@/hooks/presetManager/usePreparingMediaBadge';
import { isEditablePreset } from '@/services/presetManager/presetActions';
import { useMissingMediaStore } from '@/stores/presets/missingMediaStore';
import { TYPE_LOOKS } from '../presetKinds';

interface PresetCardThumbnailProps {
  preset: CatalogEntry;
  isHovered: boolean;
  /**
   * Hides the "Edit preset" hint, because a click then selects the card instead of opening the
   * editor.
   */
  isMultiSelectMode: boolean;
  /** The selection dot shows without the pointer, and the type badge makes room for it. */
  showsDot: boolean;
}

export function PresetCardThumbnail({
  preset,
  isHovered,
  isMultiSelectMode,
  showsDot,
}: PresetCardThumbnailProps) {
  // Missing media takes precedence: the "Preparing video" badge is held back while this is true,
  // so the two don't show together.
  const isMediaMissing = useMissingMediaStore(({ presetIds }) => presetIds.has(preset.id));
  const isPreparing = usePreparingMediaBadge(preset.id);
  const isBuiltIn = isBuiltInPresetId(preset.id);
  // A type without an entry of its own gets the `unknown` look; without the fallback,
  // destructuring undefined would throw and take the card down.
  const { label, icon, colorClass } = TYPE_LOOKS[preset.type] ?? TYPE_LOOKS.unknown;

  // `isolate` gives the picture its own stacking context, so a z-index inside it can't rise above
  // the card's buttons. The type badge slides aside for the selection dot: at Tailwind's default
  // scale the dot spans 10 to 30 pixels from the left, and the badge moves from 10 to 40. Built-in
  // presets have no dot, so theirs stays put on hover.
  return (
    <div
      data-theme="dark"
      data-tooltip={isBuiltIn ? 'Built-in preset' : undefined}
      className="relative isolate aspect-video overflow-hidden rounded-t-[7px] bg-screen"
    >
      {isBuiltIn ? (
        <PresetThumbnail preset={preset} />
      ) : (
        <PresetPicture entry={preset} isPlaying={isHovered} />
      )}

      {isEditablePreset(preset) && !isMultiSelectMode && (
        <div
          aria-hidden
          className="absolute inset-0 flex items-center justify-center gap-2 bg-screen/70 text-small font-medium text-on-color opacity-0 transition group-hover:opacity-100"
        >
          <Icon icon={Pencil} size={16} />
          Edit preset
        </div>
      )}

      <span
        className={cn(
          'absolute top-2 flex h-5 items-center gap-1 rounded-xs bg-screen/75 px-1.5 text-micro font-bold tracking-wide uppercase transition-[left]',
          colorClass,
          showsDot ? 'left-10' : 'left-2.5',
          !isBuiltIn && 'group-hover:left-10 group-has-focus-visible:left-10',
        )}
      >
        <Icon icon={icon} size={11} />
        {label}
      </span>

      {preset.colorLabel && (
        <span
          className="absolute bottom-2 left-2.5 size-7 rounded-full border border-strong"
          style={{ background: cssColorOf(preset.colorLabel) }}
        />
      )}
      {isMediaMissing && <PresetPickerBadge />}
      {isPreparing && !isMediaMissing && (
        <CornerBadge position="bottom-right" inset="md">
          <Icon icon={LoaderCircle} size={10} className="motion-safe:animate-spin" />
          Preparing video
        </CornerBadge>
      )}
    </div>
  );
}
