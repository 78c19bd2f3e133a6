import './utils/localStorageFallback';
import './styles/index.css';
import { createRoot } from 'react-dom/client';
import { RootErrorBoundary } from './components/workspace/ErrorBoundaries';
import { RouteSwitch } from './RouteSwitch';
import { installGlobalErrorHandlers } from './services/errors/globalErrorHandlers';
import { startLagMonitor } from './services/performance/lagMonitor';

// The page's own logger keeps what matters; libraries' chatter would only cost time during a service.
if (import.meta.env.PROD) {
  for (const level of ['debug', 'log', 'info', 'warn'] as const) console[level] = () => {};
}

installGlobalErrorHandlers();
startLagMonitor();

const root = document.getElementById('root');
if (!root) throw new Error('The page has no root element');

createRoot(root).render(
  <RootErrorBoundary>
    <RouteSwitch />
  </RootErrorBoundary>,
);
