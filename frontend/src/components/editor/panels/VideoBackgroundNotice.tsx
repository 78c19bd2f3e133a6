/*
 * Opens a modal while the store's `invalidVideoCount` is above zero and explains how to replace
 * the broken videos. Closing it only sets that count to zero; the layers themselves are left as
 * they are.
 */
import { countOf } from '@shared/utils/countOf';
import { VideoOff } from 'lucide-react';
import { Button, Icon, Modal, useLastDefined } from '@/components/ui';
import { useEditorStore } from '@/stores/editor/editorStore';

const TITLE = 'Video Background Needs Updating';

const close = () => useEditorStore.setState({ invalidVideoCount: 0 });

export function VideoBackgroundNotice() {
  const invalidVideoCount = useEditorStore((state) => state.invalidVideoCount);
  // Zero is turned into undefined so that `useLastDefined` passes over it. After a notice about 3
  // videos is closed, the text still says 3, not 0, for as long as the modal is drawn. The final 0
  // applies before there has been any count.
  const count = useLastDefined(invalidVideoCount || undefined) ?? 0;

  return (
    <Modal
      bare
      open={invalidVideoCount > 0}
      onClose={close}
      size="sm"
      layer="high"
      aria-label={TITLE}
      className="gap-3 p-5 text-small text-secondary"
    >
      <h2 className="flex items-center gap-2.5 text-h4 font-semibold text-primary">
        <Icon icon={VideoOff} status="warning" />
        {TITLE}
      </h2>
      <p>
        This preset has {countOf(count, 'video background')} that {count > 1 ? 'were' : 'was'} saved with a
        temporary link that no longer works.
      </p>
      <p>
        To fix this, <b className="font-semibold text-primary">delete the broken video</b> under Layers and
        add it again under Backgrounds. It will then be saved properly.
      </p>
      <Button fullWidth onClick={close} className="mt-2">
        Got it
      </Button>
    </Modal>
  );
}
