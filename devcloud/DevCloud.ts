import { addChurches } from './churches';
import { CloudLine } from './frame/CloudLine';
import { type Certificate, makeCertificate } from './frame/certificate';
import { FrontDoor } from './frame/FrontDoor';
import type { Prop } from './frame/Prop';
import { ServiceFrame } from './frame/ServiceFrame';
import { startServices } from './services';
import { CloudState } from './state/CloudState';

interface DevCloudOptions {
  /** The clock that everything in the cloud goes by. */
  now?(): number;
}

/** A stand-in for every cloud service, on this computer alone: one process and one state. */
export class DevCloud {
  readonly state: CloudState;
  /** Each service's own controls. */
  readonly services: ReturnType<typeof startServices>;
  readonly certificate: Certificate;
  /** Everything that a person can play. */
  readonly props: Prop[];
  readonly #frontDoor: FrontDoor;
  readonly #lines: CloudLine[] = [];

  private constructor(certificate: Certificate, { now = Date.now }: DevCloudOptions) {
    this.certificate = certificate;
    this.state = new CloudState(now);
    addChurches(this.state);

    const frame = new ServiceFrame(this.state);
    this.services = startServices(frame);
    this.props = frame.props;
    this.#frontDoor = new FrontDoor(frame);
  }

  static async start(options: DevCloudOptions = {}): Promise<DevCloud> {
    return new DevCloud(await makeCertificate(), options);
  }

  get faults() {
    return this.#frontDoor.faults;
  }

  get requests() {
    return this.#frontDoor.requests;
  }

  get errors() {
    return this.#frontDoor.errors;
  }

  /** A way in for one more computer. */
  async openLine(): Promise<CloudLine> {
    const line = await CloudLine.open(this.certificate, {
      request: (request, response) => void this.#frontDoor.answer(line, request, response),
      upgrade: (request, socket, head) => this.#frontDoor.upgrade(line, request, socket, head),
    });
    this.#lines.push(line);
    return line;
  }

  /** Takes the cloud away from every computer. */
  goAway(): void {
    for (const line of this.#lines) line.cut();
  }

  comeBack(): void {
    for (const line of this.#lines) line.mend();
  }

  async close(): Promise<void> {
    await Promise.all(this.#lines.map((line) => line.close()));
  }
}
