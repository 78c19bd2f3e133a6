// What Chromium offers beyond the standard DOM.

interface Performance {
  readonly memory?: { usedJSHeapSize: number; totalJSHeapSize: number; jsHeapSizeLimit: number };
}

interface Navigator {
  readonly deviceMemory?: number;
  readonly connection?: { effectiveType?: string; downlink?: number };
}
