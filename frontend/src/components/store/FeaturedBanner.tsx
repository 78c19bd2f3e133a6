/*
 * Draws the large banner of the store from a placement, a preset or both. Each text and picture
 * comes from the placement first and falls back to the preset. The action button needs a preset,
 * as there is otherwise nothing to install.
 */
import type { FeaturedPlacement, StorePreset } from '@cloud/store';
import { Button, Heading } from '@/components/ui';
import { StoreActionButton } from './StoreActionButton';
import { TYPE_BACKGROUNDS } from './storeLooks';

interface FeaturedBannerProps {
  /** Without one, the design speaks for itself. */
  placement?: FeaturedPlacement;
  /**
   * When missing, the banner has no action button and takes the background for slides, unless the
   * placement brings a gradient.
   */
  preset?: StorePreset;
  /** Missing when there is no more to see. */
  onViewDetails?(): void;
}

export function FeaturedBanner({ placement, preset, onViewDetails }: FeaturedBannerProps) {
  // Only null or undefined moves on to the thumbnail. If the outcome is missing or empty, the
  // image is left out and the words take the full width.
  const picture = placement?.heroImageUrl ?? preset?.thumbnailUrl;

  // The section isolates its stacking, which keeps the shade with the negative z-index above the
  // section's background and below its words.
  return (
    <section
      data-theme="dark"
      aria-label="Featured"
      className="relative isolate flex items-center gap-8 overflow-hidden rounded-lg px-7 py-6 text-on-color"
      style={{ background: placement?.heroGradient ?? TYPE_BACKGROUNDS[preset?.contentType ?? 'slide'] }}
    >
      {/* Whatever the store paints here, the words stay readable. */}
      <div className="absolute inset-0 -z-1 bg-linear-to-r from-screen/60 to-screen/10" />
      <div className="min-w-0 flex-1">
        <p className="text-caption font-semibold tracking-widest uppercase">
          {placement ? placement.badgeText : 'Featured collection'}
        </p>
        <Heading level={1} as="h2" color="current" className="mt-1">
          {placement?.title ?? preset?.name}
        </Heading>
        <p className="mt-1.5 line-clamp-2 max-w-120 text-small">
          {placement?.subtitle ?? preset?.description}
        </p>
        <div className="mt-4 flex items-center gap-2">
          {preset && <StoreActionButton preset={preset} addLabel={placement?.ctaText} />}
          {onViewDetails && (
            <Button variant="ghost" onClick={onViewDetails}>
              View details
            </Button>
          )}
        </div>
      </div>
      {picture && (
        <img
          src={picture}
          alt=""
          loading="lazy"
          className="aspect-video w-72 shrink-0 rounded-md object-cover shadow-popover"
        />
      )}
    </section>
  );
}
