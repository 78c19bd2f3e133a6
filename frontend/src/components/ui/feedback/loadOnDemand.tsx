import { type ComponentType, lazy } from 'react';

type Load<Props> = () => Promise<ComponentType<Props>>;

/** Each lets one component be loaded anew. */
const renewals = new Set<() => void>();

/**
 * A component whose code is fetched when it is first drawn. React's `lazy` keeps a failure for good; here an error
 * boundary that has caught one has it forgotten, so whoever opens the component again loads it again.
 */
export function loadOnDemand<Props extends object>(load: Load<Props>): ComponentType<Props> {
  const attempt = () =>
    lazy(async () => {
      try {
        return { default: await load() };
      } catch (error) {
        renewals.add(() => {
          Loaded = attempt();
        });
        throw error;
      }
    });
  let Loaded = attempt();

  return function LoadedOnDemand(props: Props) {
    return <Loaded {...props} />;
  };
}

export function forgetFailedLoads(): void {
  for (const renew of renewals) renew();
  renewals.clear();
}
