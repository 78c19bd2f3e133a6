import { isRecord } from '@shared/utils/isRecord';

interface LogoReference {
  url: string;
  thumbUrl?: string;
}

interface AvatarReference extends LogoReference {
  sha256: string;
}

function isHttpsAddress(value: unknown): value is string {
  return typeof value === 'string' && value.startsWith('https://');
}

/** A person's picture in a cloud document, or null when it is unfit to be shown. */
export function parseAvatar(value: unknown): AvatarReference | null {
  if (!isRecord(value)) return null;

  const { url, thumbUrl, sha256 } = value;
  if (!isHttpsAddress(url) || typeof sha256 !== 'string' || sha256 === '') return null;
  return { url, ...(isHttpsAddress(thumbUrl) && { thumbUrl }), sha256 };
}

/** A church's logo in a cloud document. It is stored like a person's picture. */
export function parseLogo(value: unknown): LogoReference | null {
  const picture = parseAvatar(value);
  if (!picture) return null;

  const { sha256: _, ...logo } = picture;
  return logo;
}
