/*
 * Starts the page: global services first, then, on the workspace page alone, saving, menus, the
 * account and the app, and last the React tree. Imports are evaluated in order, so the storage
 * fallback stands first, ahead of modules that may touch storage as they load. The calls marked
 * `void` are not awaited, so the first render does not wait for them to finish.
 */
import './utils/localStorageFallback';
import './styles/index.css';
import '@/styles/bundledFonts.css';
import { createRoot } from 'react-dom/client';
import { RootErrorBoundary } from './components/workspace/ErrorBoundaries';
import { RouteSwitch } from './RouteSwitch';
import { followAccount } from './services/account/followAccount';
import { takeControlClickAsRightClick } from './services/commands/controlClick';
import { followEditMenu } from './services/commands/editMenu';
import { installGlobalErrorHandlers } from './services/errors/globalErrorHandlers';
import { startLagMonitor } from './services/performance/lagMonitor';
import { initializeMemoryManager } from './services/playback/budget/memoryBudgets';
import { startSavingTimeline } from './services/saving/timelineSaving';
import { initializeApp } from './services/startup/initializeApp';
import { limitConnections } from './utils/connections';
import { isWorkspacePage } from './utils/pageRoute';

// Development keeps the whole console. In production `console.error` is left as it is, since the
// list below does not name it.
if (import.meta.env.PROD) {
  limitConnections();
  // The page's own logger keeps what matters; libraries' chatter would only cost time during a service.
  for (const level of ['debug', 'log', 'info', 'warn'] as const) console[level] = () => {};
}

void initializeMemoryManager();
installGlobalErrorHandlers();
startLagMonitor();

// Saving must not start on the other pages that share this entry.
if (isWorkspacePage()) {
  startSavingTimeline();
  followEditMenu();
  takeControlClickAsRightClick();
  void followAccount();
  void initializeApp();
}

const root = document.getElementById('root');
if (!root) throw new Error('The page has no root element');

createRoot(root).render(
  <RootErrorBoundary>
    <RouteSwitch />
  </RootErrorBoundary>,
);
