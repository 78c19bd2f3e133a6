/*
 * Serves a small local page through which a person works the cloud's props. The server answers
 * three addresses: the page itself, the present state as JSON, and actions, which run a prop and
 * then return the new state. Props and requests are read from the shared cloud at each call, so
 * nothing is cached here.
 */
import { readFileSync } from 'node:fs';
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import { join } from 'node:path';
import { json } from 'node:stream/consumers';
import { z } from 'zod';
import { CHURCHES, PASSWORD } from '../churches';
import type { DevCloud } from '../DevCloud';

const REQUESTS_SHOWN = 20;

const action = z.object({ prop: z.string(), action: z.string(), text: z.string() });

/** The page on which a person plays the rest of the world while the program runs. */
export class DemoPage {
  readonly #server: Server;
  readonly #cloud: DevCloud;

  constructor(cloud: DevCloud) {
    this.#cloud = cloud;
    this.#server = createServer((request, response) => void this.#answer(request, response));
  }

  /** Answers its address. Only this computer reaches it. */
  async open(): Promise<string> {
    // Port 0 has the system pick a free one, which is known only once the server listens.
    await new Promise<void>((resolve) => this.#server.listen(0, '127.0.0.1', resolve));
    const address = this.#server.address();
    return `http://localhost:${typeof address === 'object' ? address?.port : ''}`;
  }

  close(): void {
    // Without this, `close` would wait for requests that are still under way.
    this.#server.closeAllConnections();
    this.#server.close();
  }

  async #answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const send = (type: string, content: string) =>
      response.writeHead(200, { 'Content-Type': type }).end(content);

    if (request.url === '/')
      return void send('text/html', readFileSync(join(import.meta.dirname, 'page.html'), 'utf8'));
    if (request.url === '/now') return void send('application/json', JSON.stringify(this.#now()));

    // Another site's page cannot send this type without asking first, which is never answered.
    const isOwn = request.url === '/act' && request.headers['content-type'] === 'application/json';
    const wanted = isOwn ? action.safeParse(await json(request)).data : undefined;
    // Another path, another content type and a body of the wrong shape all end in the same 404.
    if (!wanted) return void response.writeHead(404).end();

    // `actions()` is asked anew, so a prop or an action that is no longer on offer is passed over,
    // and the page still gets the current state.
    await this.#cloud.props
      .find(({ name }) => name === wanted.prop)
      ?.actions()
      [wanted.action]?.(wanted.text);
    send('application/json', JSON.stringify(this.#now()));
  }

  /** Everything that the page shows. */
  #now() {
    // Functions do not survive JSON, so a prop's actions go out as names and its status as what it
    // gives at this moment. The latest 20 requests come newest first, without their query.
    return {
      password: PASSWORD,
      people: Object.values(CHURCHES).flatMap(({ name: church, people }) =>
        Object.entries(people).map(([role, { name, email }]) => ({ church, role, name, email })),
      ),
      props: this.#cloud.props.map(({ actions, status, ...prop }) => ({
        ...prop,
        actions: Object.keys(actions()),
        status: status?.(),
      })),
      requests: this.#cloud.requests
        .slice(-REQUESTS_SHOWN)
        .reverse()
        .map(({ method, path, status }) => ({ method, path: path.split('?')[0], status })),
    };
  }
}
