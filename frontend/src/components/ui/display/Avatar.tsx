/*
 * Shows a round picture over a user icon. The icon is rendered in any case, so it fills in while
 * the picture loads, when loading fails and when there is no https address.
 */
import { User } from 'lucide-react';
import { useState } from 'react';
import { cn } from '../cn';

interface AvatarProps {
  size: number;
  avatar?: { url: string; thumbUrl?: string; sha256: string } | null;
  className?: string;
}

export function Avatar({ size, avatar, className }: AvatarProps) {
  // The thumbnail wins over the full picture when there is one.
  const address = avatar?.thumbUrl ?? avatar?.url;

  return (
    <span
      style={{ width: size, height: size }}
      className={cn(
        'relative grid shrink-0 place-items-center overflow-hidden rounded-full bg-accent text-on-color',
        className,
      )}
    >
      <User aria-hidden size={Math.round(size * 0.55)} />
      {address?.startsWith('https://') && (
        <Picture key={`${avatar?.url} ${avatar?.sha256}`} address={address} />
      )}
    </span>
  );
}

/**
 * Keeps the load state of one picture. The parent's key joins `url` and `sha256`, so a change of
 * either mounts a fresh instance and a past failure is forgotten.
 */
function Picture({ address }: { address: string }) {
  const [status, setStatus] = useState<'loading' | 'loaded' | 'failed'>('loading');
  if (status === 'failed') return null;

  return (
    <img
      src={address}
      alt=""
      aria-hidden
      draggable={false}
      onLoad={() => setStatus('loaded')}
      onError={() => setStatus('failed')}
      className={cn(
        'absolute inset-0 size-full object-cover transition-opacity duration-(--anim-fast)',
        status === 'loading' && 'opacity-0',
      )}
    />
  );
}
