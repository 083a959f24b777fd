/*
 * Speaks the broker's protocol over a bare socket, so that tests can send single messages and look
 * at the raw answers. Incoming bytes are cut into frames and kept in a queue; the reading methods
 * take frames out by type and wait when there is none yet. Waiting ends with an error when the
 * line closes or the time runs out.
 */
import { once } from "node:events";
import { connect, type Socket } from "node:net";
import type { OperId } from "#/core/ids";
import { TVersion } from "#/core/version";
import { type Frame, FrameReader, type Transaction } from "#/protocol/frame";
import * as messages from "#/protocol/messages";
import { type PasswordConstants, scramblePassword } from "#/protocol/password";
import { NS_TTRecs_RecType, trt } from "#/protocol/types";
import resources from "../resources.json";

const PATIENCE = 5000;

type Kind<T> = new () => T;

/**
 * Tells which class reads a record of an outcome. A type without an entry here makes outcome()
 * throw.
 */
const RESULT_RECORDS: Partial<Record<NS_TTRecs_RecType, Kind<Transaction>>> = {
  [NS_TTRecs_RecType.rtTTDealRes2]: messages.TrRec_TTDealRes2,
  [NS_TTRecs_RecType.rtOpenPosition5]: messages.TrRec_OpenPosition5,
  [NS_TTRecs_RecType.rtOpenPosition_SL5]: messages.TrRec_OpenPosition_SL5,
  [NS_TTRecs_RecType.rtOpenPosition_TP5]: messages.TrRec_OpenPosition_TP5,
  [NS_TTRecs_RecType.rtOpenPosition_SL_TP5]: messages.TrRec_OpenPosition_SL_TP5,
  [NS_TTRecs_RecType.rtClosePosition5]: messages.TrRec_ClosePosition5,
  [NS_TTRecs_RecType.rtPositionSwap]: messages.TrRec_PositionSwap,
  [NS_TTRecs_RecType.rtTTBalOper3]: messages.TrRec_TTBalOper3,
  [NS_TTRecs_RecType.rtTTBalOperRes]: messages.TrRec_TTBalOperRes,
};

/** A client without any cleverness, for tests of the server: it sends messages and keeps what comes. */
export class TestClient {
  /**
   * Frames that nobody has taken yet, in order of arrival.
   */
  private frames: Frame[] = [];
  private readonly reader = new FrameReader();
  /**
   * Ends the current wait early. There is one place for it: of two waits at once, the earlier goes
   * on by its own 100 ms timer.
   */
  private wake: () => void = () => {};
  private nextId = 2;
  isClosed = false;

  private constructor(private readonly socket: Socket) {
    // Without a listener, Node would throw the error and end the test run. The close event that
    // follows does the rest.
    socket.on("error", () => {});
    socket.on("close", () => {
      this.isClosed = true;
      this.wake();
    });
    socket.on("data", (chunk) => {
      this.reader.push(chunk);
      // A chunk may hold part of a frame or several, so the reader is emptied after each one.
      for (let frame = this.reader.next(); frame; frame = this.reader.next()) this.frames.push(frame);
      this.wake();
    });
  }

  static async connect(port: number): Promise<TestClient> {
    const socket = connect(port, "127.0.0.1");
    await once(socket, "connect");
    // The data listener is attached this late without loss, because a Node socket holds back its
    // bytes until there is one.
    return new TestClient(socket);
  }

  close(): void {
    this.socket.destroy();
  }

  write(bytes: Uint8Array): void {
    this.socket.write(bytes);
  }

  send(message: Transaction): void {
    message.prepareSend();
    this.write(message.getData().array());
  }

  /** Sends a request under an id of its own. */
  request(message: Transaction & { operId: OperId }): OperId {
    message.operId = this.nextId++ as OperId;
    this.send(message);
    return message.operId;
  }

  private async until<T>(what: string, look: () => T | undefined): Promise<T> {
    const end = Date.now() + PATIENCE;
    for (;;) {
      // Looking comes before the checks, so a frame that arrived just before the line closed is
      // still found.
      const found = look();
      if (found !== undefined) return found;
      if (this.isClosed) throw new Error(`The line was closed before ${what}`);
      if (Date.now() > end) throw new Error(`No ${what} came`);
      await new Promise<void>((done) => {
        this.wake = done;
        // Wakes the loop even when nothing arrives; otherwise the deadline would not be noticed.
        setTimeout(done, 100);
      });
    }
  }

  /** The next frame of this type; what came before it stays. */
  async nextFrame(type: trt): Promise<Frame> {
    const frame = await this.until(trt[type], () => this.frames.find((each) => each.type === type));
    this.frames.splice(this.frames.indexOf(frame), 1);
    return frame;
  }

  async next<T extends Transaction>(type: trt, kind: Kind<T>): Promise<T> {
    const frame = await this.nextFrame(type);
    const message = new kind();
    message.parseRecv(frame.body);
    return message;
  }

  /** All records of the next stream of this type, packet by packet. */
  async records<T extends Transaction>(recType: NS_TTRecs_RecType, kind: Kind<T>): Promise<T[]> {
    const records: T[] = [];
    for (;;) {
      const packet = await this.next(trt.trtRecsPacket, messages.TranRecsPacket);
      // Packets of other record types are taken from the queue and dropped, so streams must be
      // read in the order they come.
      if (packet.recType !== recType) continue;
      while (packet.haveNextRec()) {
        const record = new kind();
        packet.parseNextRec(record);
        records.push(record);
      }
      if (packet.last) return records;
      if (packet.operId !== 0) {
        // Confirms a packet that carries an id when more are to follow; the last one returns above
        // without it.
        this.send(new messages.TranOperConfirm({ operId: packet.operId, objReq: recType }));
      }
    }
  }

  /** The records of the next outcome. */
  async outcome(): Promise<{ operId: OperId; records: Transaction[] }> {
    const packet = await this.next(trt.trtRecsPacketEx, messages.TranRecsPacketEx);
    const records: Transaction[] = [];
    while (packet.haveNextRec()) {
      // The type stands ahead of the record and has to be read first, as it decides the class that
      // parses the rest.
      const type = packet.parseNextRecType() as NS_TTRecs_RecType;
      const kind = RESULT_RECORDS[type];
      if (!kind) throw new Error(`Unknown record ${type}`);
      const record = new kind();
      packet.parseNextRec(record);
      records.push(record);
    }
    return { operId: packet.operId, records };
  }

  sendLogin(login: string, password: string, kept: Partial<messages.TranTTConnect3> = {}): void {
    const constants = resources.password_constants as unknown as PasswordConstants;
    const request = new messages.TranTTConnect3({
      ProtocolVer: TVersion.create(1, 2, 4, 17),
      lcid: 1033,
      strLogin: login,
      ...kept,
    });
    // The message itself takes the constants from the device, and there is none here.
    request.hash_password = () => {
      request.pwdBuf = scramblePassword(password, 1_700_000_000, constants);
    };
    this.send(request);
  }

  async logIn(
    login: string,
    password: string,
    kept?: Partial<messages.TranTTConnect3>,
  ): Promise<messages.TranTTAnswer> {
    // Returns the answer whether the logon succeeded or not; the caller has to look.
    this.sendLogin(login, password, kept);
    return this.next(trt.trtTTAnswer5, messages.TranTTAnswer);
  }
}
