import type { ByteBuffer } from "#/protocol/codec";
import type { Transaction } from "#/protocol/frame";
import type { trt } from "#/protocol/types";
import type { Connection } from "./Connection";

type Handler = (engine: Connection, body: ByteBuffer) => unknown;

/** A handler that is given the message itself. One that cannot be read ends the connection. */
export function reads<Message extends Transaction>(
  Type: new () => Message,
  handle: (engine: Connection, message: Message) => unknown,
): Handler {
  return (engine, body) => {
    const message = new Type();
    return message.parseRecv(body) ? handle(engine, message) : engine.disconnect();
  };
}

/** Who takes which message. What has no row here is dropped. */
export const handlers: ReadonlyMap<trt, Handler> = new Map<trt, Handler>([
  // [trt.trtPingEx, reads(TranPingEx, onTr_PingEx)],
]);
