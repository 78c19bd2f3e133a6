import { DEFAULT_SLOT_KINDS, isBuiltInPresetId } from '@shared/presets/builtIn/builtInIds';
import { resolveEffectivePresetId } from '@shared/presets/library/effectivePreset';
import type { CatalogEntry } from '@shared/presets/library/presetMetadata';
import { LoaderCircle, Pencil, Star } from 'lucide-react';
import { SyncSymbol } from '@/components/library/cards/SyncSymbol';
import { PresetThumbnail } from '@/components/presets/picker/PresetThumbnail';
import { PresetPicture } from '@/components/thumbnails/PresetPicture';
import { CornerBadge, cn, Icon } from '@/components/ui';
import { usePreparingMediaBadge } from '@/hooks/presetManager/usePreparingMediaBadge';
import { isEditablePreset } from '@/services/presetManager/presetActions';
import { usePresetStore } from '@/stores/presets/presetStore';
import { SLOT_NAMES, TYPE_LOOKS } from '../presetKinds';

interface PresetCardThumbnailProps {
  preset: CatalogEntry;
  isHovered: boolean;
  isSelecting: boolean;
}

export function PresetCardThumbnail({ preset, isHovered, isSelecting }: PresetCardThumbnailProps) {
  const defaultKind = usePresetStore((state) =>
    DEFAULT_SLOT_KINDS.find((kind) => resolveEffectivePresetId(state, kind) === preset.id),
  );
  const isPreparing = usePreparingMediaBadge(preset.id);
  const isBuiltIn = isBuiltInPresetId(preset.id);
  const { label, icon, colorClass } = TYPE_LOOKS[preset.type] ?? TYPE_LOOKS.unknown;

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

      {isEditablePreset(preset) && !isSelecting && (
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
          !isBuiltIn && isSelecting ? 'left-10' : 'left-2.5',
          !isBuiltIn && 'group-hover:left-10 group-has-focus-visible:left-10',
        )}
      >
        <Icon icon={icon} size={11} />
        {label}
      </span>

      {defaultKind && (
        <CornerBadge position="top-right" inset="md" tone="accent" data-tour="presetmgr.default-badge">
          <Icon icon={Star} size={10} className="fill-current" />
          Default for {SLOT_NAMES[defaultKind]}
        </CornerBadge>
      )}
      {preset.colorLabel && (
        <span
          className="absolute bottom-2 left-2.5 size-7 rounded-full border border-strong"
          style={{ background: preset.colorLabel }}
        />
      )}
      {isEditablePreset(preset) && !isPreparing && <SyncSymbol kind="preset" id={preset.id} />}
      {isPreparing && (
        <CornerBadge position="bottom-right" inset="md">
          <Icon icon={LoaderCircle} size={10} className="motion-safe:animate-spin" />
          Preparing video
        </CornerBadge>
      )}
    </div>
  );
}
