import { startFirebase } from './firebase/startFirebase';
import type { ServiceFrame } from './frame/ServiceFrame';
import { startTeams } from './teams/startTeams';

/** Every service, under the name by which tests and the demo's page find its controls. */
export function startServices(frame: ServiceFrame) {
  return {
    firebase: startFirebase(frame),
    teams: startTeams(frame),
  };
}
