import { createSocket, type Socket } from "node:dgram";
import { once } from "node:events";
import { PRX_TEST_PACKET_REQ_RTT } from "#/core/enums";
import { ByteBuffer } from "#/protocol/codec";
import type { Faults } from "../interface";

const REQUEST_SIZE = 8;
const ANSWER_SIZE = 12;

/** Answers the datagrams by which clients find out how far away the server is. */
export async function startProbe(host: string, port: number, faults: Faults): Promise<Socket> {
  const socket = createSocket("udp4");
  socket.on("message", (bytes, sender) => {
    if (faults.deafToProbes || bytes.length !== REQUEST_SIZE || bytes[0] !== PRX_TEST_PACKET_REQ_RTT) return;
    const request = ByteBuffer.over(bytes);
    const answer = new ByteBuffer(ANSWER_SIZE);
    answer.putByte(request.getByte());
    answer.putByte(request.getByte());
    answer.putShort(request.getShort());
    answer.putInt(request.getInt());
    // This is the trading server itself; from here there is no further way.
    answer.putInt(0);
    socket.send(answer.array(), sender.port, sender.address);
  });
  socket.bind(port, host);
  try {
    await once(socket, "listening");
  } catch (fault) {
    socket.close();
    throw fault;
  }
  return socket;
}
