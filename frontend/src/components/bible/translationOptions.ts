import { Globe } from 'lucide-react';
import type { SelectOption } from '@/components/ui';
import type { Translation } from '@/stores/bible/bibleStore';

/** The rows of a list to choose a translation from. Those that need the internet come last, and say so. */
export function translationOptions(translations: readonly Translation[]): SelectOption<string>[] {
  const { local = [], online = [] } = Object.groupBy(translations, ({ source }) => source);
  const rowOf = ({ code, name, source }: Translation) => ({
    value: code,
    label: code,
    subtitle: name,
    icon: source === 'online' ? Globe : undefined,
  });

  return [
    ...(local.length > 0 ? [{ type: 'header', label: 'On this device' } as const, ...local.map(rowOf)] : []),
    ...(local.length > 0 && online.length > 0 ? [{ type: 'divider' } as const] : []),
    ...(online.length > 0 ? [{ type: 'header', label: 'Online' } as const, ...online.map(rowOf)] : []),
  ];
}
