import type { ByteBuffer } from "../codec";
import { last, message, operId, type Table, u8, u16, u32, ver32 } from "../fields";
import type { Transaction } from "../frame";
import { trt } from "../types";

interface Packet extends Transaction {
  parsedRecCount: number;
  /** Puts these records into a packet to be sent. */
  withRecords(records: readonly Transaction[]): this;
  haveNextRec(): boolean;
  /** Reads the next record into this one; false when there is none. */
  parseNextRec(record: Transaction): boolean;
}

/**
 * A packet with this head and records behind it. Records have no length: whoever does not know the type of one
 * cannot find the next.
 */
function packet<Head extends { recCount: number }>(
  type: trt,
  head: Table<Head>,
  typed: boolean,
): new (
  values?: Partial<Head>,
) => Packet & Head {
  class Records extends message<{ recCount: number }>(type, head) implements Packet {
    parsedRecCount = 0;
    private records: readonly Transaction[] = [];

    withRecords(records: readonly Transaction[]): this {
      this.records = records;
      this.recCount = records.length;
      return this;
    }

    override bodySize(): number {
      const typeSize = typed ? u32.width : 0;
      return this.records.reduce((size, record) => size + typeSize + record.bodySize(), super.bodySize());
    }

    override writeBody(buffer: ByteBuffer): void {
      super.writeBody(buffer);
      for (const record of this.records) {
        if (typed) buffer.putUint(record.hdr.type);
        record.writeBody(buffer);
      }
    }

    override parseRecv(body: ByteBuffer): boolean {
      this.data.initFrom(body);
      this.parsedRecCount = 0;
      return super.parseRecv(this.data);
    }

    haveNextRec(): boolean {
      return this.parsedRecCount < this.recCount;
    }

    parseNextRec(record: Transaction): boolean {
      if (!this.haveNextRec()) return false;
      this.parsedRecCount++;
      return record.parseRecv(this.data);
    }
  }
  return Records as unknown as new (
    values?: Partial<Head>,
  ) => Packet & Head;
}

/** A packet of a stream of records that all have one type. */
export class TranRecsPacket extends packet(
  trt.trtRecsPacket,
  {
    operId,
    /** `NS_TTRecs_RecType`. */
    recType: u32,
    /** The version of the dictionary that the records belong to. */
    dv: ver32,
    recCount: u16,
    last,
  },
  false,
) {}

export const SUBSCR_STREAM_HANDLE_NONE = 0;
export const FL_SUBSCR_STREAM_HEADER = 1;

/** A packet of an outcome: records of several types, each after its type. */
export class TranRecsPacketEx extends packet(
  trt.trtRecsPacketEx,
  {
    operId,
    /** `NS_RecPacketType`. */
    packetType: u32,
    subscrStreamHandle: u32,
    recCount: u16,
    last,
    flags: u8,
  },
  true,
) {
  /** The type of the next record; 0 when no more follow. */
  parseNextRecType(): number {
    return this.data.getInt();
  }

  isSubscrStreamData(): boolean {
    return this.subscrStreamHandle !== SUBSCR_STREAM_HANDLE_NONE;
  }
}
