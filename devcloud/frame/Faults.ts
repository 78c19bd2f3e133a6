import type { Answer } from './answers';
import { type Endpoint, matchEndpoint } from './endpoints';

export interface Fault {
  /** Waits this long first. */
  delayMs?: number;
  /** And for this. */
  until?: Promise<unknown>;
  /** What the caller gets in place of the answer. `silence` never answers, and `hang-up` cuts the connection. */
  instead?: Answer | 'silence' | 'hang-up';
  /** The request takes effect all the same. */
  tookEffect?: boolean;
  /** How many requests it meets; all, unless told. */
  times?: number;
}

interface PlannedFault {
  match: ReturnType<typeof matchEndpoint>;
  fault: Fault;
  left: number;
}

/** What is to go wrong, and where. */
export class Faults {
  #planned: PlannedFault[] = [];

  /** The latest fault of an endpoint comes first. Answers the function that lifts it. */
  add(endpoint: Endpoint, fault: Fault): () => void {
    const planned = { match: matchEndpoint(endpoint), fault, left: fault.times ?? Number.POSITIVE_INFINITY };
    this.#planned = [planned, ...this.#planned];
    return () => {
      this.#planned = this.#planned.filter((other) => other !== planned);
    };
  }

  clear(): void {
    this.#planned = [];
  }

  /** The fault that this request meets, which then has one fewer to go. */
  take(method: string, path: string): Fault {
    const planned = this.#planned.find(({ match, left }) => left > 0 && match(method, path));
    if (planned) planned.left -= 1;
    return planned?.fault ?? {};
  }
}
