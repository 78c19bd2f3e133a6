/*
 * Imitates an Instagram or Facebook post around a picture and caption handed in as ready elements.
 * The parent chooses the picture's size; this component makes the card fit that width and reports
 * back how much height its other parts take. The platform decides the row of icons and whether the
 * caption stands above or below the picture.
 */
import type { SocialPlatform } from '@cloud/sundayPosts';
import type { CanvasSize } from '@shared/presets/canvas';
import { Bookmark, Ellipsis, Heart, MessageCircle, Send, Share2, ThumbsUp } from 'lucide-react';
import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { Icon } from '@/components/ui';
import { AccountAvatar } from './AccountAvatar';

const INSTAGRAM_ACTIONS = [Heart, MessageCircle, Send];
const FACEBOOK_ACTIONS = [
  { icon: ThumbsUp, label: 'Like' },
  { icon: MessageCircle, label: 'Comment' },
  { icon: Share2, label: 'Share' },
];

interface SocialPostPreviewProps {
  platform: SocialPlatform;
  accountName: string;
  avatarUrl: string | undefined;
  picture: ReactNode;
  caption: ReactNode;
  /** As large as the picture is shown, once that is known. */
  pictureBox: CanvasSize | null;
  /** Tells how much height everything but the picture takes. */
  onChromeHeight(height: number): void;
}

/** The post as people will see it among others. */
export function SocialPostPreview({
  platform,
  accountName,
  avatarUrl,
  picture,
  caption,
  pictureBox,
  onChromeHeight,
}: SocialPostPreviewProps) {
  const cardRef = useRef<HTMLElement>(null);
  const pictureRef = useRef<HTMLDivElement>(null);

  // Watches both card and picture, since the reported height is their difference: a card of 560 px
  // with a picture of 400 px gives 160. The callback should keep its identity between renders,
  // because a new one tears the observer down and starts again.
  useLayoutEffect(() => {
    const [card, pictureElement] = [cardRef.current, pictureRef.current];
    if (!card || !pictureElement) return;

    let frame = 0;
    const report = () => {
      // A hidden card measures 0, so it is skipped and the parent keeps the last real height.
      if (card.offsetHeight > 0) onChromeHeight(Math.max(0, card.offsetHeight - pictureElement.offsetHeight));
    };
    // A report can resize the very elements being observed, so it waits for the next frame instead
    // of running inside the observer callback. Cancelling the waiting frame merges a burst of
    // changes into one report.
    const observer = new ResizeObserver(() => {
      cancelAnimationFrame(frame);
      frame = requestAnimationFrame(report);
    });
    // The first report is made directly, so the parent can settle the size before the first paint.
    report();
    observer.observe(card);
    observer.observe(pictureElement);
    return () => {
      observer.disconnect();
      cancelAnimationFrame(frame);
    };
  }, [onChromeHeight]);

  const isInstagram = platform === 'instagram';
  const actions = isInstagram ? (
    <div aria-hidden className="flex items-center gap-3 px-3 pt-2">
      {INSTAGRAM_ACTIONS.map((icon, index) => (
        <Icon key={index} icon={icon} size={18} />
      ))}
      <Icon icon={Bookmark} size={18} className="ml-auto" />
    </div>
  ) : (
    <div aria-hidden className="flex justify-around border-t px-2 py-1.5 text-caption text-secondary">
      {FACEBOOK_ACTIONS.map(({ icon, label }) => (
        <span key={label} className="flex items-center gap-1.5">
          <Icon icon={icon} size={14} />
          {label}
        </span>
      ))}
    </div>
  );

  // The added 2 px make room for the card's 1 px border on each side, so a picture 300 px wide
  // sits in a card of 302. Until the box is known, the card takes the full width.
  return (
    <section
      ref={cardRef}
      aria-label={isInstagram ? 'Instagram post preview' : 'Facebook post preview'}
      className="flex max-w-full shrink-0 flex-col rounded-lg border border-default bg-surface-1 shadow-control"
      style={{ width: pictureBox ? pictureBox.width + 2 : '100%' }}
    >
      <div className="flex items-center gap-2 px-3 py-2">
        <AccountAvatar name={accountName} url={avatarUrl} />
        <span className="min-w-0 flex-1 truncate text-control font-semibold">{accountName}</span>
        <Icon icon={Ellipsis} size={16} color="tertiary" />
      </div>
      {!isInstagram && caption}
      <div ref={pictureRef}>{picture}</div>
      {actions}
      {isInstagram && caption}
    </section>
  );
}
