/*
 * Shows one store design as a card with a still or clip, its kind, name and category. The whole
 * card opens the details, while a strip that appears on hover or keyboard focus holds the action
 * button. Pointer and focus events set one active flag, which tells the preview when to play its
 * clip.
 */
import type { StorePreset } from '@cloud/store';
import { useState } from 'react';
import { Badge, cn, Icon } from '@/components/ui';
import { useStoreAction } from '@/hooks/store/useStoreAction';
import { TYPE_LOOKS } from '../presetManager/presetKinds';
import { StoreActionButton } from './StoreActionButton';
import { StoreCardPreview } from './StoreCardPreview';
import { categoryLabelOf, TYPE_BACKGROUNDS } from './storeLooks';

interface StoreCardProps {
  preset: StorePreset;
  onViewDetails(id: string): void;
}

export function StoreCard({ preset, onViewDetails }: StoreCardProps) {
  const { id, name, contentType, thumbnailUrl, previewClipUrl } = preset;
  const [isActive, setActive] = useState(false);
  // Starts false for an empty thumbnail address and turns false when the picture fails to load.
  // The preview is then left out, its clip included, and the background for the content type takes
  // its place.
  const [hasPicture, setHasPicture] = useState(thumbnailUrl !== '');
  // Keeps the strip visible during an install, so that its progress can be seen after the pointer
  // has left.
  const isInstalling = useStoreAction(id) === 'installing';
  const { label, icon, colorClass } = TYPE_LOOKS[contentType];

  // Order matters in this markup: the button that opens the details covers the whole card, and the
  // strip comes after it to lie on top and get its own clicks. The strip is hidden by opacity
  // only, so its button can still be reached with the keyboard, which then reveals it.
  return (
    <div
      role="group"
      aria-label={name}
      className="group relative rounded-md border border-default bg-surface-2 transition hover:border-strong has-focus-visible:border-strong"
      onPointerEnter={() => setActive(true)}
      onPointerLeave={() => setActive(false)}
      onFocus={() => setActive(true)}
      onBlur={() => setActive(false)}
    >
      <div
        data-theme="dark"
        className="relative isolate aspect-video overflow-hidden rounded-t-[7px] bg-screen"
        style={hasPicture ? undefined : { background: TYPE_BACKGROUNDS[contentType] }}
      >
        {hasPicture && (
          <StoreCardPreview
            pictureUrl={thumbnailUrl}
            clipUrl={previewClipUrl}
            alt=""
            isActive={isActive}
            onPictureError={() => setHasPicture(false)}
          />
        )}
        <span
          className={cn(
            'absolute top-2 left-2.5 flex h-5 items-center gap-1 rounded-xs bg-screen/75 px-1.5 text-micro font-bold tracking-wide uppercase',
            colorClass,
          )}
        >
          <Icon icon={icon} size={11} />
          {label}
        </span>
      </div>

      <div className="flex h-11 items-center gap-2 px-3">
        <h3 className="min-w-0 flex-1 truncate text-small font-medium">{name}</h3>
        <Badge>{categoryLabelOf(preset)}</Badge>
      </div>

      <button
        type="button"
        aria-label={`View ${name}`}
        className="absolute inset-0 cursor-pointer rounded-md"
        onClick={() => onViewDetails(id)}
      />
      <div
        data-theme="dark"
        className={cn(
          'absolute inset-x-0 bottom-11 flex justify-end bg-screen/70 px-2 py-1.5 transition',
          !isInstalling && 'opacity-0 group-hover:opacity-100 group-has-focus-visible:opacity-100',
        )}
      >
        <StoreActionButton preset={preset} size="sm" />
      </div>
    </div>
  );
}
