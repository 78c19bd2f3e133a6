import { App } from './App';
import { ThemeModeApplier } from './components/workspace/ThemeModeApplier';
import { currentRoute } from './utils/pageRoute';

/** Picks what this page is. Without a cloud there is nobody to sign in, so the workspace opens for a guest. */
export function RouteSwitch() {
  const route = currentRoute();

  if (route.startsWith('/projector')) return <p>Portal windows now handle presentation</p>;

  return (
    <>
      <ThemeModeApplier />
      <App />
    </>
  );
}
