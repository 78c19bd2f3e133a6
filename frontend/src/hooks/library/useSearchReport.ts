import { useEffect } from 'react';
import { emitTelemetry } from '@/utils/telemetry/emitTelemetry';

const SETTLED_MS = 1500;

/** Reports a search once the typing has stopped. The words themselves never leave the page. */
export function useSearchReport(tab: string, query: string, resultCount: number): void {
  useEffect(() => {
    if (!query.trim()) return;

    const event = { kind: 'browser.searched', v: 1, props: { tab, resultCount } };
    const timer = setTimeout(() => emitTelemetry(event), SETTLED_MS);
    return () => clearTimeout(timer);
  }, [tab, query, resultCount]);
}
