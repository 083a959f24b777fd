import { type DealKey, type InstrumentId, Int64, type OperId, type OrderKey } from "#/core/ids";
import { CTTime } from "#/core/time";
import { TVersion } from "#/core/version";
import type { ByteBuffer } from "./codec";
import { Transaction } from "./frame";
import { type NS_TTRecs_RecType, trt } from "./types";

/** What was read before a field, or is being written: whether some fields follow depends on it. */
type Message = object;

/** One field of a message: how it stands on the wire and what it is in memory. */
export interface Field<T> {
  /** The value before anything is read. */
  initial(): T;
  read(buffer: ByteBuffer, message: Message): T;
  write(buffer: ByteBuffer, value: T, message: Message): void;
  /** Bytes on the wire, for a field of varying size the fewest. */
  readonly width: number;
  /** Bytes of this value; left out when it is always `width`. */
  size?(value: T, message: Message): number;
}

function number<T extends number = number>(
  width: number,
  read: (buffer: ByteBuffer) => number,
  write: (buffer: ByteBuffer, value: number) => void,
): Field<T> {
  return { width, initial: () => 0 as T, read: read as (buffer: ByteBuffer) => T, write };
}

const readUnsigned = (buffer: ByteBuffer): number => buffer.getInt() >>> 0;

export const u8 = number(
  1,
  (buffer) => buffer.getByte(),
  (buffer, value) => buffer.putByte(value),
);
export const u16 = number(
  2,
  (buffer) => buffer.getShort(),
  (buffer, value) => buffer.putShort(value),
);
export const i32 = number(
  4,
  (buffer) => buffer.getInt(),
  (buffer, value) => buffer.putInt(value),
);
/** Ids, masks, distances and counts: a missing one is 4294967295 and must not turn into -1. */
export const u32 = number(4, readUnsigned, (buffer, value) => buffer.putUint(value));
export const instrumentId = u32 as Field<InstrumentId>;
export const operId = u32 as Field<OperId>;
/** A price. */
export const float = number(
  4,
  (buffer) => buffer.getFloat(),
  (buffer, value) => buffer.putFloat(value),
);
/** A volume or an amount. */
export const double = number(
  8,
  (buffer) => buffer.getDouble(),
  (buffer, value) => buffer.putDouble(value),
);

export const flag: Field<boolean> = {
  width: 1,
  initial: () => false,
  read: (buffer) => buffer.getByte() !== 0,
  write: (buffer, value) => buffer.putByte(value ? 1 : 0),
};

/** Marks the end of a stream; only 1 does. */
export const last: Field<boolean> = {
  ...flag,
  initial: () => true,
  read: (buffer) => buffer.getByte() === 1,
};

export const id64: Field<Int64> = {
  width: 8,
  initial: () => new Int64(),
  read: (buffer) => buffer.getLong(),
  write: (buffer, value) => buffer.putLong(value),
};
export const dealId = id64 as Field<Int64<DealKey>>;
export const orderId = id64 as Field<Int64<OrderKey>>;

export const time32: Field<CTTime> = {
  width: 4,
  initial: () => new CTTime(),
  read: (buffer) => {
    const time = new CTTime();
    time.put(buffer.getInt());
    return time;
  },
  write: (buffer, value) => buffer.putUint(value.get()),
};

export const ver32: Field<TVersion> = {
  width: 4,
  initial: () => TVersion.createNone(),
  read: (buffer) => {
    const version = new TVersion();
    version.put(buffer.getInt());
    return version;
  },
  write: (buffer, value) => buffer.putUint(value.get()),
};

export const str: Field<string> = {
  width: 2,
  initial: () => "",
  read: (buffer) => {
    const bytes = buffer.getShort();
    const start = buffer.getPosition();
    const text = buffer.getString(bytes >> 1);
    // An odd count has half a character at its end: step over it, so that the next field is read from its start.
    if (bytes & 1 && bytes <= buffer.capacity() - start) buffer.position(start + bytes);
    return text;
  },
  write: (buffer, value) => {
    buffer.putShort(2 * value.length);
    buffer.putString(value);
  },
  size: (value) => 2 + 2 * value.length,
};

/** The same field with another value before anything is read. */
export const initially = <T>(field: Field<T>, initial: () => T): Field<T> => ({ ...field, initial });

const sizeOf = <T>(field: Field<T>, value: T, message: Message): number =>
  field.size ? field.size(value, message) : field.width;

/** A field that is there only when one of these bits of an earlier field is set. */
export function when<T>(mask: string, bits: number, field: Field<T>): Field<T> {
  const present = (message: Message): boolean => ((message as Record<string, number>)[mask] & bits) !== 0;
  return {
    width: 0,
    initial: field.initial,
    read: (buffer, message) => (present(message) ? field.read(buffer, message) : field.initial()),
    write: (buffer, value, message) => {
      if (present(message)) field.write(buffer, value, message);
    },
    size: (value, message) => (present(message) ? sizeOf(field, value, message) : 0),
  };
}

/** A count and that many items. A count that promises more than the body holds ends with the body. */
export function list<T>(count: Field<number>, item: Field<T>): Field<T[]> {
  return {
    width: count.width,
    initial: () => [],
    read: (buffer, message) => {
      const items: T[] = [];
      for (let left = count.read(buffer, message); left > 0 && buffer.remain() >= item.width; left--) {
        items.push(item.read(buffer, message));
      }
      return items;
    },
    write: (buffer, items, message) => {
      count.write(buffer, items.length, message);
      for (const value of items) item.write(buffer, value, message);
    },
    size: (items, message) => items.reduce((size, value) => size + sizeOf(item, value, message), count.width),
  };
}

/** Always that many items, without a count. */
export function repeated<T>(times: number, item: Field<T>): Field<T[]> {
  return {
    width: times * item.width,
    initial: () => Array.from({ length: times }, item.initial),
    read: (buffer, message) => Array.from({ length: times }, () => item.read(buffer, message)),
    write: (buffer, items, message) => {
      for (let i = 0; i < times; i++) item.write(buffer, items[i], message);
    },
  };
}

export type Table<Values> = { [Name in keyof Values]: Field<Values[Name]> };

interface MessageClass<Values> {
  new (values?: Partial<Values>): Transaction & Values;
  /** The fewest bytes that its body can have. */
  readonly width: number;
}

/**
 * The class of a message, or of a record inside a packet, with these fields. Its size, reading and writing
 * follow from the table, so the client and the trading server share one description of every byte.
 */
export function message<Values extends object>(
  type: trt | NS_TTRecs_RecType,
  table: Table<Values>,
): MessageClass<Values> {
  const names = Object.keys(table);
  const fields = Object.values<Field<unknown>>(table);

  class Message extends Transaction {
    static readonly width = fields.reduce((sum, field) => sum + field.width, 0);

    constructor(values?: Record<string, unknown>) {
      super(type);
      const self = this as unknown as Record<string, unknown>;
      for (let i = 0; i < names.length; i++) {
        const value = values?.[names[i]];
        self[names[i]] = value === undefined ? fields[i].initial() : value;
      }
    }

    override parseRecv(body: ByteBuffer): boolean {
      const self = this as unknown as Record<string, unknown>;
      for (let i = 0; i < names.length; i++) self[names[i]] = fields[i].read(body, this);
      return true;
    }

    override bodySize(): number {
      const self = this as unknown as Record<string, unknown>;
      let size = 0;
      for (let i = 0; i < names.length; i++) size += sizeOf(fields[i], self[names[i]], this);
      return size;
    }

    override writeBody(buffer: ByteBuffer): void {
      const self = this as unknown as Record<string, unknown>;
      for (let i = 0; i < names.length; i++) fields[i].write(buffer, self[names[i]], this);
    }
  }
  return Message as unknown as MessageClass<Values>;
}

/** Fields that only occur together inside a message. */
export const group = <Values extends object>(table: Table<Values>): MessageClass<Values> =>
  message(trt.trt_NONE_, table);

/** A group as a field of a message. */
export function nested<T extends Transaction>(kind: { new (): T; readonly width: number }): Field<T> {
  return {
    width: kind.width,
    initial: () => new kind(),
    read: (buffer) => {
      const value = new kind();
      value.parseRecv(buffer);
      return value;
    },
    write: (buffer, value) => value.writeBody(buffer),
    size: (value) => value.bodySize(),
  };
}
