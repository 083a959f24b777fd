import { ClOperType } from "#/core/enums";
import type { Int64, OperId } from "#/core/ids";

const LAST_OPER_ID = 4294967294;
/** Given when nothing was sent, and carried by messages that nobody asked for. */
export const NO_REQUEST = 0 as OperId;

export const TRADING: readonly ClOperType[] = [
  ClOperType.eMakeDeal,
  ClOperType.eClosePosition,
  ClOperType.eUnlockPositions,
  ClOperType.eMakeOrder,
  ClOperType.eDeleteOrder,
];

/** What the server may carry out without its user's knowledge. */
const GRAVE: readonly ClOperType[] = [...TRADING, ClOperType.eChangePhonePassword];

/** A request that waits for its answer. */
export class TRequest {
  /**
   * The server has refused it or offered another price: nothing comes of it unless the user goes on. Or the user knows
   * that it is unanswered.
   */
  replied = false;

  constructor(
    public OperId = NO_REQUEST,
    /** The event that the answer is raised as. */
    public Type = ClOperType.eNone,
    public Reserved = 0,
    public Reserved2: number | Int64 = 0,
    public Description = "",
    public Extended = 0,
  ) {}

  valid(): boolean {
    return this.OperId > 1;
  }
}

/** The ids keep rising over all connections; the requests belong to one connection. */
export class Registry {
  readonly requests = new Map<OperId, TRequest>();
  lastOperId = 1 as OperId;
  /** Types of the requests that a connection has left unanswered. */
  private readonly lost = new Set<ClOperType>();
  /** A grave one was lost, and the user has not read so yet. */
  unread = false;
  /** A run of closings or deletions is under way: it waits also while a new price is on show. */
  running = false;

  getNextOperId(): OperId {
    return (this.lastOperId >= LAST_OPER_ID ? 2 : this.lastOperId + 1) as OperId;
  }

  register(
    type: ClOperType,
    reserved: number,
    reserved2: number | Int64,
    description: string,
    extended: number,
  ): OperId {
    const operId = this.getNextOperId();
    this.lastOperId = operId;
    this.requests.set(operId, new TRequest(operId, type, reserved, reserved2, description, extended));
    return operId;
  }

  /** An empty request when none waits under that id. */
  getRequest(operId: OperId, remove: boolean): TRequest {
    const request = this.requests.get(operId);
    if (!request) return new TRequest();
    if (remove) this.requests.delete(operId);
    return request;
  }

  findFirst(type: ClOperType): TRequest | undefined {
    for (const request of this.requests.values()) if (request.Type === type) return request;
    return undefined;
  }

  /** Gives the request that it removed, or an empty one. */
  removeFirst(type: ClOperType): TRequest {
    return this.getRequest(this.findFirst(type)?.OperId ?? NO_REQUEST, true);
  }

  /** For an answer that does not say which request it belongs to. Another one may still be refused. */
  replied(type: ClOperType): void {
    for (const request of this.requests.values()) if (request.Type === type) request.replied = true;
  }

  clear(): void {
    for (const { Type, replied } of this.requests.values()) if (!replied) this.lose(Type);
    this.requests.clear();
  }

  lose(type: ClOperType): void {
    this.lost.add(type);
    if (GRAVE.includes(type)) this.unread = true;
  }

  /** The types of grave requests that are unanswered. */
  waiting(): ClOperType[] {
    const types = new Set<ClOperType>(this.running ? [ClOperType.eClosePosition] : []);
    for (const { Type, replied } of this.requests.values())
      if (!replied && GRAVE.includes(Type)) types.add(Type);
    return [...types];
  }

  /** True, once, when a request of one of these types was left unanswered. */
  takeLost(...types: readonly ClOperType[]): boolean {
    return types.filter((type) => this.lost.delete(type)).length > 0;
  }
}
