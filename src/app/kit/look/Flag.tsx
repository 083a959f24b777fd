/*
 * Shows a flag by shifting one shared sheet of pictures behind a small span; `Flag` first resolves
 * a country code, `FlagPicture` takes the picture's name directly.
 */
import { getCountryIconByShortName } from "#/core/countries";
import flags from "#/images/flags.json";
import sheet from "#/images/flags.webp";
import styles from "./Flag.module.css";

const COLUMNS = 16;
const [WIDTH, HEIGHT] = [28, 20];

/** The flag of a country's two-letter code; nothing for any other value. */
export function Flag({ country }: { country: string | number | undefined }) {
  const name = typeof country === "string" ? getCountryIconByShortName(country) : undefined;
  return name ? <FlagPicture name={name} /> : null;
}

export function FlagPicture({ name }: { name: string }) {
  // The names must stand in the sheet's order, row by row: index 18 is column 2, row 1, thus -56px
  // and -20px.
  const place = flags.indexOf(name);
  const x = (place % COLUMNS) * WIDTH;
  const y = Math.floor(place / COLUMNS) * HEIGHT;
  return (
    <span
      className={styles.flag}
      style={{ backgroundImage: `url(${sheet})`, backgroundPosition: `${-x}px ${-y}px` }}
      aria-hidden="true"
    />
  );
}
