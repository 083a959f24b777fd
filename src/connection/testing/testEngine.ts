import * as net from "node:net";
import type { ClOperType } from "#/core/enums";
import type { AppEvent } from "#/core/events";
import type { InstrumentId } from "#/core/ids";
import { CTTime } from "#/core/time";
import { TVersion } from "#/core/version";
import { type Platform, setPlatform } from "#/platform";
import { createNodePlatform, type NodePlatformOptions } from "#/platform/node";
import { type Frame, FrameReader, type Transaction } from "#/protocol/frame";
import { OptionalData, TranTTAnswer } from "#/protocol/messages/answer";
import { TranTTConnect3 } from "#/protocol/messages/login";
import { TranRecsPacket } from "#/protocol/messages/packets";
import { TranTTSubscrInit, TrRec_CurDict3 } from "#/protocol/messages/records";
import { TranTTSubscrQuotes } from "#/protocol/messages/requests";
import { NS_TTRecs_RecType } from "#/protocol/types";
import { Connection } from "../Connection";

/** Calls whoever waits as soon as something is there. */
class Inbox<T> {
  readonly all: T[] = [];
  private taken = 0;
  private waiting: (() => void)[] = [];

  put(item: T): void {
    this.all.push(item);
    for (const wake of this.waiting.splice(0)) wake();
  }

  /** The next one that fits; those before it are passed over. */
  async next(fits: (item: T) => boolean = () => true): Promise<T> {
    for (;;) {
      while (this.taken < this.all.length) {
        const item = this.all[this.taken++];
        if (fits(item)) return item;
      }
      await new Promise<void>((resolve) => this.waiting.push(resolve));
    }
  }
}

/** A connection as the trading server sees it. */
export class ServerLine {
  private readonly frames = new Inbox<Frame>();
  readonly closed: Promise<void>;

  constructor(readonly socket: net.Socket) {
    const reader = new FrameReader();
    socket.setNoDelay(true);
    socket.on("data", (bytes) => {
      reader.push(bytes);
      for (let frame = reader.next(); frame; frame = reader.next()) this.frames.put(frame);
    });
    socket.on("error", () => {});
    this.closed = new Promise((resolve) => socket.on("close", () => resolve()));
  }

  async receive<M extends Transaction>(Type: new () => M): Promise<M> {
    const message = new Type();
    const frame = await this.frames.next(({ type }) => type === message.hdr.type);
    message.parseRecv(frame.body);
    return message;
  }

  send(...messages: Transaction[]): void {
    this.socket.write(Buffer.concat(messages.map(frameOf)));
  }
}

export function frameOf(message: Transaction): Uint8Array {
  message.prepareSend();
  return message.getData().array();
}

/** A trading server that says exactly what the test tells it. */
export class ScriptedServer {
  readonly lines = new Inbox<ServerLine>();
  private readonly server = net.createServer((socket) => this.lines.put(new ServerLine(socket)));

  static async start(): Promise<ScriptedServer> {
    const scripted = new ScriptedServer();
    await new Promise<void>((resolve) => scripted.server.listen(0, "127.0.0.1", resolve));
    return scripted;
  }

  get port(): number {
    return (this.server.address() as net.AddressInfo).port;
  }

  get address(): string {
    return `127.0.0.1:${this.port}`;
  }

  accept(): Promise<ServerLine> {
    return this.lines.next();
  }

  /** Also cuts the lines. */
  stop(): void {
    this.server.close();
    for (const line of this.lines.all) line.socket.destroy();
  }
}

/** An app root that only listens. */
export class Listener {
  readonly state = { mounted: true, tabPage: 0, portfolioPage: 0 };
  readonly events = new Inbox<AppEvent>();
  /** What it does with an event before the engine goes on. */
  react: (event: AppEvent) => unknown = () => {};

  onProcess(event: AppEvent): unknown {
    this.events.put(event);
    return this.react(event);
  }

  get_default_color = () => "rgb(0,0,0)";

  /** The next event of that kind. */
  heard = (code: ClOperType): Promise<AppEvent> => this.events.next((event) => event.code === code);
}

export interface Started {
  engine: Connection;
  root: Listener;
  device: Platform;
}

/** What a device keeps when the app ends: an app started with it continues there. */
export const memoryOf = ({ store, files, secrets }: Platform) => ({ store, files, secrets });

/** An app that has just started on a device; the addresses are those that the broker's package names. */
export async function startEngine(addresses: string[], options: NodePlatformOptions = {}): Promise<Started> {
  const list = addresses.join("|");
  const device = createNodePlatform({
    resources: { def_addr_list_real: list, def_addr_list_demo: list },
    ...options,
  });
  setPlatform(device);
  const root = new Listener();
  Connection.myInstance = undefined;
  const engine = Connection.getInstance(root);
  await engine.loadSettings();
  return { engine, root, device };
}

/** Answers a login with two instruments, or with none when the client says that it has them, and their quotes. */
export async function acceptLogin(line: ServerLine): Promise<TranTTConnect3> {
  const login = await line.receive(TranTTConnect3);
  const known = !login.dvCurDict.isNone();
  line.send(
    new TranTTAnswer({
      ttmTS: serverTime(),
      IdAccount: 77,
      Balance: 1000,
      Leverage: 100,
      OPMarg_VB: 0,
      OptionalDataMask: known ? 0 : OptionalData.curDict,
    }),
  );
  if (!known) line.send(instruments());
  for (const _ of INSTRUMENTS) {
    const { operId, idCurrency } = await line.receive(TranTTSubscrQuotes);
    line.send(new TranTTSubscrInit({ OperId: operId, CurID: idCurrency, Bid: 1.25, Ask: 1.5 }));
  }
  return login;
}

export const INSTRUMENTS = [6, 12] as InstrumentId[];

/** The dictionary of instruments, or a packet of it. */
export const instruments = (last = true): Transaction =>
  new TranRecsPacket({
    recType: NS_TTRecs_RecType.rtCurDict3,
    dv: TVersion.create(1, 2, 3, 4),
    last,
  }).withRecords(
    INSTRUMENTS.map((id) => new TrRec_CurDict3({ IdCurrency: id, DecDigCount_: 5, Name: `INSTR${id}` })),
  );

function serverTime(): CTTime {
  const time = new CTTime();
  time.GetLocalTTime();
  return time;
}
