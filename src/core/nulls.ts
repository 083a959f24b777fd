/**
 * A missing number is a reserved value, not `undefined`: the trading server sends and expects the same markers.
 * Prices and volumes count as missing above an edge, since a marker that went through a 32-bit float is no longer exact.
 */
export const _LONG_NULL_ = 4294967295;
export const _INT64_NULL_ = 2 ** 64;
export const _TDEALID_NULL_ = _INT64_NULL_;
export const _TORDERID_NULL_ = _INT64_NULL_;
export const _TLSTEVTID_NULL_ = _INT64_NULL_;
export const _TBIGGESTID_NULL_ = _INT64_NULL_;
export const _TRATE_NULL_ = 3.0625411194e38;
export const _TVOLUME_NULL_ = 1.6179238213760842e308;
export const _TTIME_UNDEF_ = 4294967295;
export const _SHORT_NULL_ = 65535;
export const _BYTE_NULL_ = 255;
export const _BAR_NULL_ = 65535;

export const _FLOAT_NULL_EDGE_ = 1.701411733e38;
export const _DOUBLE_NULL_EDGE_ = 8.988465674311579e307;

/** Volumes and amounts below this count as zero. */
export const _VOL_ABS_MIN_ = 0.005;

/** The largest values that input fields accept. */
export const VOLUME_MAX = 9999999999999.99;
export const RATE_MAX = 999999;
export const DISTAMCE_MAX = 999999999;
/** Whole numbers travel in 32 bits, and what is larger arrives as a negative one. */
export const INTEGER_MAX = 2147483647;

export const DBL_MAX = 1.7976931348623157e308;
export const DBL_MIN = 2.2250738585072014e-308;
export const FLT_MAX = 3.402823466e38;
export const FLT_MIN = 1.175494351e-38;
export const max_exponent = 1024;

/** Also asked about 64-bit ids, so it compares whole values: a 32-bit mask would hide id 8589934591. */
export const intIs_NL = (value: number): boolean => value === _LONG_NULL_ || value === -1;
export const longIs_NL = (value: number): boolean => value === _INT64_NULL_;
export const rateIs_NL = (value: number): boolean => value > _FLOAT_NULL_EDGE_;
export const volumeIs_NL = (value: number): boolean => value > _DOUBLE_NULL_EDGE_;
export const dateIs_NL = (time: PackedTime): boolean => time.get() === _TTIME_UNDEF_;

export const intSet_NL = (): number => _LONG_NULL_;
export const longSet_NL = (): number => _INT64_NULL_;
export const rateSet_NL = (): number => _TRATE_NULL_;
export const volumeSet_NL = (): number => _TVOLUME_NULL_;

export const isVolZero = (value: number): boolean => Math.abs(value) < _VOL_ABS_MIN_;
export const volABS = (value: number): number => Math.abs(value);

/** Two ids below 65536 in one number: the second in the high half. */
export const composeBigID = (id1: number, id2: number): number => (id2 * 65536 + id1) >>> 0;
export const parseBigID1 = (packed: number): number => packed & 0xffff;
export const parseBigID2 = (packed: number): number => packed >>> 16;
export const parseBigID = (packed: number): { nId1: number; nId2: number } => ({
  nId1: parseBigID1(packed),
  nId2: parseBigID2(packed),
});

interface PackedTime {
  get(): number;
  valid(): boolean;
}

const compare = <T extends number | string>(a: T, b: T): number => (a < b ? -1 : a > b ? 1 : 0);

/** Compares for sorting: negative, 0 or positive. A missing value sorts as 0. */
export const longcmp = (a: number, b: number): number => compare(longIs_NL(a) ? 0 : a, longIs_NL(b) ? 0 : b);
export const volumecmp = (a: number, b: number): number =>
  compare(volumeIs_NL(a) ? 0 : a, volumeIs_NL(b) ? 0 : b);
export const ratecmp = (a: number, b: number): number => compare(rateIs_NL(a) ? 0 : a, rateIs_NL(b) ? 0 : b);
export const stringcmp = (a: string, b: string): number => compare(a, b);
export const boolcmp = (a: boolean, b: boolean): number => Number(a) - Number(b);
export const datecmp = (a: PackedTime, b: PackedTime): number =>
  a.valid() && b.valid() ? a.get() - b.get() : boolcmp(a.valid(), b.valid());
