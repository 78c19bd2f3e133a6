/*
 * Adds the bridge's namespaces to the type of window, so that uses such as window.appAPI
 * type-check.
 */
import type { Namespaces } from '@shared/bridge/wiring/namespaces';

declare global {
  interface Window extends Namespaces {}
}
