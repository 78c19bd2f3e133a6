import { toLoadableUrl } from '@shared/shell/loadableUrl';

/** Lends `use` a muted player outside the document, and frees its decoder afterwards. */
export async function withHiddenVideo<Value>(
  url: string,
  preload: 'metadata' | 'auto',
  use: (video: HTMLVideoElement) => Promise<Value>,
): Promise<Value> {
  const video = document.createElement('video');
  Object.assign(video, {
    crossOrigin: 'anonymous',
    muted: true,
    playsInline: true,
    preload,
    src: toLoadableUrl(url),
  });

  try {
    return await use(video);
  } finally {
    video.removeAttribute('src');
    video.load();
  }
}
