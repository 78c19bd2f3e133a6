/*
 * Draws what stands in a media box while its picture or video cannot be shown: an empty box on an
 * output, and on a preview a notice about a download, a retry or a failure. The error state passed
 * in decides which one appears, and supplies the actions behind the buttons. The notices share one
 * frame, which takes over the box of the media and scales its content to it.
 */
import type { Box } from '@shared/presets/node';
import {
  FileQuestion,
  FileX,
  LoaderCircle,
  Lock,
  type LucideIcon,
  TriangleAlert,
  WifiOff,
} from 'lucide-react';
import type { ReactNode } from 'react';
import { Button, cn } from '@/components/ui';
import type { MediaErrorState } from '@/hooks/playback/useMediaError';
import {
  canRelinkHelp,
  errorMessageOf,
  errorTitleOf,
  mayPassByItself,
  type ResourceError,
  type ResourceErrorCode,
  type ResourceKind,
} from '@/services/playback/errors/resourceError';
import { mediaNameOf } from '@/stores/playback/renditions';

/**
 * A code without an entry here gets the warning triangle in ErrorPlaceholder.
 */
const ICONS: Partial<Record<ResourceErrorCode, LucideIcon>> = {
  NOT_FOUND: FileQuestion,
  PERMISSION_DENIED: Lock,
  UNSUPPORTED: FileX,
  MEDIA_CODEC_UNSUPPORTED: FileX,
  NETWORK_TIMEOUT: WifiOff,
  NETWORK_OFFLINE: WifiOff,
};

/** The room a notice needs. In a larger box it grows, since the whole canvas is shown scaled down. */
const NOTICE_SIZE = { width: 420, height: 236 };

const boxStyle = ({ x, y, width, height }: Box) => ({
  position: 'absolute' as const,
  left: x,
  top: y,
  width,
  height,
});

function Notice({ box, className, children }: { box: Box; className: string; children: ReactNode }) {
  // The smaller ratio wins, so that the content fits both ways. A box of 1920 by 1080 gives about
  // 4.57 from its width and 4.58 from its height, and so a zoom of 4.57. A box narrower than 420
  // shrinks the notice.
  const zoom = Math.min(box.width / NOTICE_SIZE.width, box.height / NOTICE_SIZE.height);

  return (
    <div
      data-media-placeholder="notice"
      className={cn('grid place-items-center overflow-hidden rounded-lg border bg-surface-1/90', className)}
      style={boxStyle(box)}
    >
      <div className="flex flex-col items-center gap-2 text-center" style={{ zoom }}>
        {children}
      </div>
    </div>
  );
}

function LoadingPlaceholder({ box, message }: { box: Box; message: string }) {
  return (
    <Notice box={box} className="border-default">
      <LoaderCircle size={48} className="animate-spin text-accent-text" aria-hidden />
      <p className="text-control text-secondary">{message}</p>
    </Notice>
  );
}

interface PlaceholderProps {
  kind: ResourceKind;
  box: Box;
  state: MediaErrorState;
}

/**
 * Either button can be absent. Retrying is offered for errors that may pass by themselves, while
 * re-linking needs both a code that it can help and a relink function in the state.
 */
function ErrorPlaceholder({ kind, box, state, error }: PlaceholderProps & { error: ResourceError }) {
  const Icon = ICONS[error.code] ?? TriangleAlert;

  return (
    <Notice box={box} className="border-error">
      <Icon size={48} strokeWidth={1.5} className="text-error" aria-hidden />
      <h3 className="font-semibold text-primary">{errorTitleOf(error.code, kind)}</h3>
      <p className="line-clamp-2 max-w-80 text-control text-secondary">
        {errorMessageOf(error.code, mediaNameOf(error.resourcePath))}
      </p>
      <div className="pointer-events-auto flex gap-2">
        {mayPassByItself(error.code) && (
          <Button size="sm" variant="primary" onClick={state.retry}>
            Try again
          </Button>
        )}
        {canRelinkHelp(error.code) && state.relink && (
          <Button size="sm" variant="primary" onClick={state.relink}>
            Re-link file
          </Button>
        )}
      </div>
    </Notice>
  );
}

/** Stands in for media that is downloading or has failed. A congregation never sees a word of it. */
export function MediaPlaceholder({ isPreview, ...props }: PlaceholderProps & { isPreview: boolean }) {
  const { kind, box, state } = props;
  const { error } = state;

  // Comes before the other cases, so that no message or button can reach an output. The empty box
  // still takes up the place of the media.
  if (!isPreview) return <div data-media-placeholder="blank" style={boxStyle(box)} />;
  // A download under way outranks an error that is still recorded. No error at all is also taken
  // as a download, since the callers show this placeholder only for an error or for media that is
  // awaited.
  if (state.isDownloading || !error)
    return <LoadingPlaceholder box={box} message={`Downloading this ${kind}`} />;
  // With a count of 2 this reads "Retrying (attempt 2)…" and offers no buttons. Only a count of 0
  // reaches the full explanation below.
  if (error.retryCount > 0)
    return <LoadingPlaceholder box={box} message={`Retrying (attempt ${error.retryCount})…`} />;
  return <ErrorPlaceholder {...props} error={error} />;
}
