/*
 * Shows the full page of one store design: a large preview, its name, kind and category, the
 * action button, the description and any tags. The preview prefers a clip, then a picture, and
 * otherwise draws nothing. It fills a frame with a fixed aspect ratio, so the layout below does
 * not move while media loads.
 */
import type { StorePreset } from '@cloud/store';
import { ArrowLeft } from 'lucide-react';
import { Badge, Button, Heading, Icon } from '@/components/ui';
import { TYPE_LOOKS } from '../presetManager/presetKinds';
import { StoreActionButton } from './StoreActionButton';
import { categoryLabelOf, TYPE_BACKGROUNDS } from './storeLooks';

const FILL = 'absolute inset-0 size-full object-cover';

function Preview({ preset }: { preset: StorePreset }) {
  // An empty address counts as missing here, so the thumbnail steps in for an empty preview image
  // as well.
  const picture = preset.previewImageUrl || preset.thumbnailUrl;

  if (preset.previewClipUrl) {
    // Unlike the clip on a card, this one waits for the user to press play. It begins muted, only
    // its metadata is preloaded, and the picture serves as the poster until then. The browser's
    // context menu is suppressed on it, in line with the controls that controlsList takes away.
    return (
      <video
        src={preset.previewClipUrl}
        poster={picture || undefined}
        className={FILL}
        controls
        controlsList="nodownload noplaybackrate nofullscreen noremoteplayback"
        disablePictureInPicture
        disableRemotePlayback
        preload="metadata"
        muted
        loop
        playsInline
        onContextMenu={(event) => event.preventDefault()}
      />
    );
  }
  // With no picture either, the frame shows just its background for the content type.
  return picture ? <img src={picture} alt={preset.name} className={FILL} /> : null;
}

export function StorePresetDetail({ preset, onBack }: { preset: StorePreset; onBack(): void }) {
  const { name, contentType, description, tags } = preset;
  const { label, icon } = TYPE_LOOKS[contentType];

  // The article is the part that scrolls. The min-h-0 lets it shrink below the height of its
  // content within a flex column, which overflow needs to take effect.
  return (
    <article className="min-h-0 flex-1 overflow-y-auto p-5">
      <div className="mx-auto max-w-200">
        <Button variant="ghost" size="sm" icon={ArrowLeft} className="-ml-2.5" onClick={onBack}>
          Back to the store
        </Button>

        <div
          data-theme="dark"
          className="relative mt-3 aspect-video overflow-hidden rounded-lg border border-default"
          style={{ background: TYPE_BACKGROUNDS[contentType] }}
        >
          <Preview preset={preset} />
        </div>

        <div className="mt-5 flex items-start gap-4">
          <div className="min-w-0 flex-1">
            <Heading level={1}>{name}</Heading>
            <div className="mt-2 flex gap-1.5">
              <Badge>
                <Icon icon={icon} size={12} />
                {label}
              </Badge>
              <Badge>{categoryLabelOf(preset)}</Badge>
            </div>
          </div>
          <StoreActionButton preset={preset} />
        </div>

        <Heading level={4} as="h2" className="mt-6">
          About this preset
        </Heading>
        <p className="mt-1.5 text-small text-secondary">{description}</p>
        {tags.length > 0 && (
          <>
            <Heading level={4} as="h2" className="mt-6">
              Tags
            </Heading>
            <div className="mt-2 flex flex-wrap gap-1.5">
              {tags.map((tag) => (
                <Badge key={tag}>{tag}</Badge>
              ))}
            </div>
          </>
        )}
      </div>
    </article>
  );
}
