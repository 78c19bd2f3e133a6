/*
 * Names a role after its first output, or from the bare role when no output has it.
 */
import type { OutputRole } from '@shared/frames/outputRole';
import { useDisplaysStore } from '@/stores/screens/displayOutputStore';
import { outputsOfRole } from '@/stores/screens/outputRecords';
import { outputDisplayName } from '@/stores/screens/screenRoles';

export function useScreenName(role: OutputRole): string {
  return useDisplaysStore(({ outputs }) => outputDisplayName(outputsOfRole(outputs, role)[0] ?? { role }));
}
