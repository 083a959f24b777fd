import type { NS_RecPacketType } from "#/core/enums";
import type { OperId } from "#/core/ids";
import type { TVersion } from "#/core/version";
import type { Transaction } from "#/protocol/frame";
import { MAX_BODY } from "#/protocol/frame";
import { TranRecsPacket, TranRecsPacketEx } from "#/protocol/messages";
import { NS_TTRecs_RecType } from "#/protocol/types";
import type { Faults } from "../interface";
import type { Line } from "./line";

const LONGEST_PACKET = MAX_BODY / 2;

interface Head {
  operId?: OperId;
  recType: NS_TTRecs_RecType;
  dv?: TVersion;
}

/** Cuts records into what a packet holds; without records there is one empty part, which ends the stream. */
function partsOf(records: readonly Transaction[], most = 200): Transaction[][] {
  const parts: Transaction[][] = [[]];
  let size = 0;
  for (const record of records) {
    size += record.bodySize();
    if (parts[parts.length - 1].length === most || size > LONGEST_PACKET) {
      parts.push([]);
      size = record.bodySize();
    }
    parts[parts.length - 1].push(record);
  }
  return parts;
}

export const packetsOf = (head: Head, records: readonly Transaction[], most?: number): TranRecsPacket[] =>
  partsOf(records, most).map((part, i, { length }) =>
    new TranRecsPacket({ ...head, last: i === length - 1 }).withRecords(part),
  );

/** The packets of an outcome. They wait for no confirmation: a later outcome must not overtake them. */
export const outcomePackets = (
  packetType: NS_RecPacketType,
  records: readonly Transaction[],
): TranRecsPacketEx[] =>
  partsOf(records).map((part, i, { length }) =>
    new TranRecsPacketEx({ packetType, last: i === length - 1 }).withRecords(part),
  );

/** Answers to requests for long lists: the next packet goes when the client has confirmed the one before. */
export class Streams {
  private readonly waiting = new Map<OperId, TranRecsPacket[]>();

  constructor(
    private readonly line: Line,
    private readonly faults: Faults,
  ) {}

  start(operId: OperId, recType: NS_TTRecs_RecType, records: readonly Transaction[]): void {
    this.waiting.set(operId, packetsOf({ operId, recType }, records));
    this.send(operId);
  }

  next(operId: OperId): void {
    const { historyDelay } = this.faults;
    const recType = this.waiting.get(operId)?.[0].recType;
    const isHistory = recType === NS_TTRecs_RecType.rtAccHist4 || recType === NS_TTRecs_RecType.rtOrdHist4;
    if (isHistory && historyDelay > 0) setTimeout(() => this.send(operId), historyDelay).unref();
    else this.send(operId);
  }

  private send(operId: OperId): void {
    const packets = this.waiting.get(operId);
    const packet = packets?.shift();
    if (packet) this.line.send(packet);
    if (!packets?.length) this.waiting.delete(operId);
  }
}
