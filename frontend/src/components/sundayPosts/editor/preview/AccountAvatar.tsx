/*
 * Draws a small round badge that shows the image at the url, or one or two initials when there is
 * no url or it failed to load.
 */
import { useState } from 'react';

/** A church's logo, or its initials. */
export function AccountAvatar({ name, url }: { name: string; url: string | undefined }) {
  // Keeps the failed url instead of a flag, so a different url is tried at once without a reset.
  const [failedUrl, setFailedUrl] = useState<string>();
  const words = name.split(/\s+/).filter(Boolean);
  // Takes the first and last words: "Grace Hill Chapel" gives GC, "Grace" gives G, and a blank
  // name gives nothing.
  const initials = [words[0], words.length > 1 ? words.at(-1) : undefined]
    .map((word) => word?.[0] ?? '')
    .join('');

  return (
    <span
      aria-hidden
      className="grid size-8 shrink-0 place-items-center overflow-hidden rounded-full border border-default bg-surface-3 text-caption font-semibold text-secondary"
    >
      {url && url !== failedUrl ? (
        <img
          src={url}
          alt=""
          draggable={false}
          onError={() => setFailedUrl(url)}
          className="size-full object-cover"
        />
      ) : (
        initials.toUpperCase()
      )}
    </span>
  );
}
