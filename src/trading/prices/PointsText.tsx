import { toPointsH2 } from "#/core/format";
import styles from "./PointsText.module.css";
import { readAsOne } from "./readAsOne";

export interface PointsTextProps {
  points: number;
  /** The instrument's `smallDigCount`. */
  smallDigits: number;
  /** As it stands before and after the number, blanks included; right-to-left languages mirror it. */
  prefix?: string;
  postfix?: string;
  /** All digits in one size. */
  even?: boolean;
}

/** A distance in points: its last digits count less and are smaller. */
export function PointsText({ points, smallDigits, prefix, postfix, even }: PointsTextProps) {
  const [head, small] = toPointsH2(points, smallDigits);
  return (
    <>
      {prefix}
      <span className={styles.number} {...readAsOne([head, small])}>
        {head}
        <span className={even ? undefined : styles.small}>{small}</span>
      </span>
      {postfix}
    </>
  );
}
