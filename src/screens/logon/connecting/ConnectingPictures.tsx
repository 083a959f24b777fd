/*
 * Two line drawings with the same phone and server that differ only in the path between them.
 */
import styles from "./ConnectingPictures.module.css";

/**
 * Ends at x = 30, and the server starts at x = 72; the middle paths have to fit between.
 */
const phone = "M8 14a4 4 0 0 1 4-4h14a4 4 0 0 1 4 4v46a4 4 0 0 1-4 4H12a4 4 0 0 1-4-4zM16 58h6";
const server = "M72 12h22v14H72zM72 31h22v14H72zM72 50h22v14H72zM78 19v.01M78 38v.01M78 57v.01";

/** Points travel from the phone to the server. */
export function ConnectingPicture() {
  return (
    <svg className={styles.picture} viewBox="0 0 101 75" width="101" height="75" aria-hidden="true">
      <path d={phone} />
      <path d={server} />
      <path className={styles.travelling} d="M38 38h28" />
    </svg>
  );
}

/**
 * Two stubs, 36 to 41 and 61 to 66, leave room for the cross from 45 to 57.
 */
export function InterruptedPicture() {
  return (
    <svg className={styles.picture} viewBox="0 0 101 75" width="101" height="75" aria-hidden="true">
      <path d={phone} />
      <path d={server} />
      <path className={styles.broken} d="M36 38h5M61 38h5M45 32l12 12M57 32L45 44" />
    </svg>
  );
}
