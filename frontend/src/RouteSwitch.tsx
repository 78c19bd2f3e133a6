import { App } from './App';
import { IdentifyScreenPage } from './components/screens/IdentifyScreenPage';
import { OvenRoot } from './components/thumbnails/OvenRoot';
import { ThemeModeApplier } from './components/workspace/ThemeModeApplier';
import { currentRoute, isOvenPage } from './utils/pageRoute';

/** Picks what this page is. Without a cloud there is nobody to sign in, so the workspace opens for a guest. */
export function RouteSwitch() {
  const route = currentRoute();

  if (isOvenPage()) return <OvenRoot />;
  if (route.startsWith('/identify')) return <IdentifyScreenPage displayId={route.split('/')[2]} />;
  if (route.startsWith('/projector')) return <p>Portal windows now handle presentation</p>;

  return (
    <>
      <ThemeModeApplier />
      <App />
    </>
  );
}
