import styles from "./PageTabs.module.css";

/** Chooses among a few pages in the same place. It reports every press, also on the page that is shown. */
export function PageTabs<Page extends number>(props: {
  /** The accessible name. */
  label: string;
  pages: readonly (readonly [page: Page, title: string])[];
  selected: Page;
  onSelect: (page: Page) => void;
  className?: string;
}) {
  return (
    <nav className={`${styles.tabs} ${props.className ?? ""}`} aria-label={props.label}>
      {props.pages.map(([page, title]) => (
        <button
          key={page}
          type="button"
          aria-current={page === props.selected ? "page" : undefined}
          onClick={() => props.onSelect(page)}
        >
          {title}
        </button>
      ))}
    </nav>
  );
}
