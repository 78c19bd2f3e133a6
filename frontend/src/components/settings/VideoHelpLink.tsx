/*
 * Renders a button that opens a help video in the outside browser, or nothing when the video has
 * no address. A click is reported by telemetry before the address is opened.
 */
import { CirclePlay } from 'lucide-react';
import { Button } from '@/components/ui';
import { emitTelemetry } from '@/utils/telemetry/emitTelemetry';

/** Taken from the environment or `.env` when the program is built. A video without an address has no link. */
const HELP_VIDEO_ADDRESSES: Record<string, string | undefined> = {
  'connect-screen': import.meta.env.VITE_HELP_VIDEO_CONNECT_SCREEN_URL,
  'import-songs': import.meta.env.VITE_HELP_VIDEO_IMPORT_SONGS_URL,
  'find-verse': import.meta.env.VITE_HELP_VIDEO_FIND_VERSE_URL,
  'build-service': import.meta.env.VITE_HELP_VIDEO_BUILD_SERVICE_URL,
  'practice-run': import.meta.env.VITE_HELP_VIDEO_PRACTICE_RUN_URL,
};

export function VideoHelpLink({ videoId, className }: { videoId: string; className?: string }) {
  // An id missing from the table and one whose variable was not set both give undefined. An empty
  // address is treated alike.
  const address = HELP_VIDEO_ADDRESSES[videoId];
  if (!address) return null;

  const watch = () => {
    // The event carries the video's id, not its address.
    emitTelemetry({ kind: 'help.video_link_clicked', v: 1, props: { videoId } });
    void window.appAPI.shell.openExternal(address);
  };

  return (
    <Button size="sm" variant="text" icon={CirclePlay} className={className} onClick={watch}>
      Watch a 1-minute video
    </Button>
  );
}
