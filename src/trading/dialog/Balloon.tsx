import styles from "./Balloon.module.css";

interface BalloonProps {
  id: string;
  text: string;
  error?: boolean;
  /** It stands below its input, not above. */
  below?: boolean;
}

/** A line does not end between ">=" and its bound. */
const withSignsAtNumbers = (text: string) => text.replace(/([<>]=?) /g, "$1\u00a0");

/** The hint of an input, or what is wrong there. The input names it as its description. */
export function Balloon({ text, error, id, below }: BalloonProps) {
  return (
    <p id={id} className={styles.balloon} data-error={error || undefined} data-below={below || undefined}>
      {withSignsAtNumbers(text)}
    </p>
  );
}
