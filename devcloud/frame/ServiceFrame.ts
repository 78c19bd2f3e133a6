import type { WebSocket } from 'ws';
import type { CloudState } from '../state/CloudState';
import type { Answer } from './answers';
import type { CloudRequest } from './CloudRequest';
import { type Endpoint, matchEndpoint, matchPath } from './endpoints';
import type { Prop } from './Prop';

export type RouteHandler = (request: CloudRequest) => Answer | undefined | Promise<Answer | undefined>;
export type SocketHandler = (socket: WebSocket, request: CloudRequest) => void;

/** Where each service puts what it answers. */
export class ServiceFrame {
  readonly #routes: { match: ReturnType<typeof matchEndpoint>; handle: RouteHandler }[] = [];
  readonly #sockets: { match: ReturnType<typeof matchPath>; handle: SocketHandler }[] = [];
  readonly #absences: { prefix: string; answer: Answer }[] = [];

  /** What a person can play on the demo's page. A service adds its own. */
  readonly props: Prop[] = [];

  constructor(readonly state: CloudState) {}

  route(endpoint: Endpoint, handle: RouteHandler): void {
    this.#routes.push({ match: matchEndpoint(endpoint), handle });
  }

  /** Takes the WebSockets that are opened at this path. */
  socket(path: string, handle: SocketHandler): void {
    this.#sockets.push({ match: matchPath(path), handle });
  }

  /**
   * Requests below `prefix` are answered so while the cloud cannot be reached, in place of a cut connection, for a
   * client that would otherwise take long to notice.
   */
  answerWhileAway(prefix: string, answer: Answer): void {
    this.#absences.push({ prefix, answer });
  }

  findRoute(method: string, path: string) {
    for (const { match, handle } of this.#routes) {
      const params = match(method, path);
      if (params) return { params, handle };
    }
  }

  findSocket(path: string) {
    for (const { match, handle } of this.#sockets) {
      const params = match(path);
      if (params) return { params, handle };
    }
  }

  findAnswerWhileAway(path: string): Answer | undefined {
    return this.#absences.find(({ prefix }) => path.startsWith(prefix))?.answer;
  }
}
