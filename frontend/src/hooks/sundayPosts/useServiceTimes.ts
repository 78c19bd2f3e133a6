import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import {
  type ServicesScope,
  type ServiceTime,
  serviceTimesFor,
} from '@/utils/sundayPosts/times/serviceTimes';
import { useSundayPostsOptions } from './useSundayPostsOptions';

/** When the church meets: by its own list, or by the one that this computer keeps. */
export function useServiceTimes() {
  const { options, change, canChange } = useSundayPostsOptions();
  const isLoaded = useSundayPostsStore((state) => state.settings !== null);
  const { sundayPostsServiceTimes: computerList, setSundayPostsServiceTimes } = useUnifiedStore(
    (state) => state.settings,
  );
  const { servicesScope: scope, services: churchList } = options;
  const services = serviceTimesFor({ scope, churchList, computerList });

  return {
    scope,
    /** Null until the list has been set. */
    services,
    isLoaded,
    canEdit: isLoaded && (scope === 'seat' || canChange),
    save(services: ServiceTime[]) {
      if (!isLoaded) return;
      if (scope === 'church') change({ services });
      else setSundayPostsServiceTimes(services);
    },
    /** A list that was never set begins as the one in force: else services would stop counting at their times. */
    changeScope(servicesScope: ServicesScope) {
      const isForChurch = servicesScope === 'church';
      change({ servicesScope, ...(isForChurch && !churchList && services && { services: [...services] }) });
      if (!isForChurch && !computerList) setSundayPostsServiceTimes(services);
    },
  };
}
