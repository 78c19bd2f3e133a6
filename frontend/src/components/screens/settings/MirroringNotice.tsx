import { useEffect, useState } from 'react';
import { InlineNotice } from '@/components/ui';
import { useDisplaysStore } from '@/stores/screens/displayOutputStore';

const HOW_TO_EXTEND: Record<string, string> = {
  win32: 'press the Windows key and P, and choose Extend',
  darwin: 'open Displays in System Settings, and use the other screen as an extended display',
  linux: 'have the desktop extend to it in the display settings',
};

/** For an operator who finds no projector, because the system shows one picture on all screens and counts them as one. */
export function MirroringNotice() {
  const displays = useDisplaysStore((state) => state.displays);
  const [isMirrored, setMirrored] = useState(false);
  const { platform = 'linux', screens } = window.appAPI;

  // A scan brings a new list, also when the system has begun or ended it since.
  useEffect(() => {
    let isCurrent = displays.length > 0;
    void screens
      .getMirroring()
      .catch(() => false)
      .then((answer) => isCurrent && setMirrored(answer));
    return () => {
      isCurrent = false;
    };
  }, [displays, screens]);

  return (
    isMirrored && (
      <InlineNotice tone="warning">
        Your computer shows the same picture on all screens. To give the projector its own,{' '}
        {HOW_TO_EXTEND[platform]}.
      </InlineNotice>
    )
  );
}
