import { type DragEvent, useState } from 'react';

/** Files dragged in from the desktop. Spread `dropProps` on the element that takes them. */
export function useWindowFileDrop(onDrop: (files: File[]) => void) {
  // Every child that the drag crosses reports its own enter and leave.
  const [depth, setDepth] = useState(0);

  const forFiles = (handle: (transfer: DataTransfer) => void) => (event: DragEvent) => {
    if (!event.dataTransfer.types.includes('Files')) return;

    event.preventDefault();
    handle(event.dataTransfer);
  };

  return {
    isDragging: depth > 0,
    dropProps: {
      onDragEnter: forFiles(() => setDepth((current) => current + 1)),
      onDragLeave: forFiles(() => setDepth((current) => Math.max(current - 1, 0))),
      onDragOver: forFiles((transfer) => {
        transfer.dropEffect = 'copy';
      }),
      onDrop: forFiles(({ files }) => {
        setDepth(0);
        onDrop([...files]);
      }),
    },
  };
}
