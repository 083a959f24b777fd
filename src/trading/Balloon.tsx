import styles from "./Balloon.module.css";

/** The hint of the input below it, or what is wrong there. The input names it as its description. */
export function Balloon({ text, error, id }: { text: string; error?: boolean; id: string }) {
  return (
    <p id={id} className={styles.balloon} data-error={error || undefined}>
      {text}
    </p>
  );
}
