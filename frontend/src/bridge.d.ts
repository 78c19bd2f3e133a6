import type { Namespaces } from '@shared/bridge/namespaces';

declare global {
  interface Window extends Namespaces {}
}
