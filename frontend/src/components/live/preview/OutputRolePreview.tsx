import type { OutputRole } from '@shared/frames/outputRole';
import { useRef } from 'react';
import { useElementSize } from '@/hooks/workspace/useElementSize';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { PreviewScreenView } from './PreviewScreenView';

/** A silent still of what a role shows, filling its parent. Empty until that role has a picture. */
export function OutputRolePreview({ role }: { role: OutputRole }) {
  const ref = useRef<HTMLDivElement>(null);
  const size = useElementSize(ref);
  const hasPicture = useUnifiedStore(
    ({ outputs, live }) => outputs.frames[role] !== null && !live.isPresenting,
  );

  return (
    <div ref={ref} className="size-full">
      {hasPicture && (
        <PreviewScreenView
          role={role}
          {...size}
          videoMode="thumbnail"
          showLabel={false}
          audioEnabled={false}
        />
      )}
    </div>
  );
}
