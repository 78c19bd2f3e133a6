import type { OutputRole } from '@shared/frames/outputRole';
import { useDisplaysStore } from '@/stores/screens/displayOutputStore';
import { outputDisplayName } from '@/stores/screens/screenRoles';

export function useScreenName(role: OutputRole): string {
  return useDisplaysStore(({ outputs }) =>
    outputDisplayName(outputs.find((output) => output.role === role) ?? { role }),
  );
}
