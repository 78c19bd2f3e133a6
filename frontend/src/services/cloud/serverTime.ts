import type { CloudFields } from './CloudDb';

/** Stands in a written record for the moment at which the service takes it. */
export const SERVER_TIME = Symbol('server time');

/** Puts a service's own placeholder where a record's fields ask for the server's time. */
export function fillServerTime(record: CloudFields, placeholder: unknown): CloudFields {
  return Object.fromEntries(
    Object.entries(record).map(([name, value]) => [name, value === SERVER_TIME ? placeholder : value]),
  );
}
