/*
 * Draws the side menu of the main page, where an entry runs one opener on the app's tabs or forms.
 * Whether the menu is open is not kept here: `open` comes in as a prop, and the shade and the
 * finger both ask for a change through `app.tabs.setMenuOpened`. A pull is tracked in a ref and
 * written straight to the panel's style, so moves cause no render. Lifting or cancelling clears
 * both, which leaves the place of the panel to the stylesheet again.
 */
import { type PointerEvent, useEffect, useRef } from "react";
import { Icon, type IconName } from "#/app/kit/look/Icon";
import { Logo } from "#/app/kit/look/Logo";
import { loadString } from "#/core/strings";
import type { App } from "../App";
import styles from "./SideMenu.module.css";

/**
 * Without the last member an entry stays enabled on any login; with it, the button is disabled
 * unless `login.real` holds.
 */
type Entry = [label: string, icon: IconName, open: (app: App) => unknown, realOnly?: true];

/** Groups with a line between them. */
const groups: Entry[][] = [
  [
    ["IDS_QUOTES", "quotes", (app) => app.tabs.showQuotes()],
    ["IDS_CHART", "chart", (app) => app.tabs.openChart()],
    ["IDS_BALANCE", "margin_analysis", (app) => app.tabs.showBalance()],
    ["IDS_OPEN_POSITIONS", "open_positions", (app) => app.tabs.showPositions()],
    ["IDS_ORDERS", "order", (app) => app.tabs.showOrders()],
  ],
  [
    ["IDS_ACCOUNT_HISTORY", "account_history", (app) => app.forms.showAccHistory()],
    ["IDS_ORDER_HISTORY", "order_history", (app) => app.forms.showOrdHistory()],
    ["IDS_ACCOUNT_PROPERTY", "account_properties", (app) => app.forms.showAccProperty()],
  ],
  [
    ["IDS_PRIVATE_AREA", "profile", (app) => app.tabs.showProfile()],
    ["IDS_DEPOSIT", "deposit", (app) => app.tabs.showDeposit(), true],
    ["IDS_WITHDRAW", "withdrawal", (app) => app.tabs.showWithdrawal(), true],
  ],
  [["IDS_SETTINGS", "settings", (app) => app.tabs.showSettings()]],
];

/** Pixels that a finger must pull the drawer to be meant. */
const PULL = 48;

/** The drawer at the start of the main page. */
export function SideMenu({ app, open }: { app: App; open: boolean }) {
  const panel = useRef<HTMLElement>(null);
  // Undefined while no touch is tracked. `from` is the x where the finger landed, `by` the
  // distance since then, positive into the page.
  const pull = useRef<{ from: number; by: number } | undefined>(undefined);

  useEffect(() => {
    if (!open) return;
    // Read before the panel takes the focus, or the cleanup would hand the focus back to the panel
    // itself.
    const before = document.activeElement;
    panel.current?.focus({ preventScroll: true });
    return () => {
      // The active element may be null or not an HTML element. This cleanup runs when `open` turns
      // false or the menu goes away.
      if (before instanceof HTMLElement) before.focus({ preventScroll: true });
    };
  }, [open]);

  const setOpen = (menuOpened: boolean) => app.tabs.setMenuOpened(menuOpened);

  const touch = {
    onPointerDown(event: PointerEvent) {
      if (event.pointerType === "touch") pull.current = { from: event.clientX, by: 0 };
    },
    /** The open panel follows the finger back to its edge. */
    onPointerMove(event: PointerEvent) {
      if (!pull.current || !panel.current) return;
      const inwards = document.dir === "rtl" ? -1 : 1;
      // From right to left the signs turn: a finger going from 300 to 240 gives -60 * -1 = 60, a
      // pull inwards.
      pull.current.by = (event.clientX - pull.current.from) * inwards;
      if (!open) return;
      // The minimum with 0 stops the panel at its open place; the second factor turns the distance
      // back into screen direction.
      panel.current.style.translate = `${Math.min(0, pull.current.by) * inwards}px`;
      panel.current.style.transition = "none";
    },
    onPointerUp() {
      // Must be read before `forget` drops it. A mouse was never tracked, so it counts as 0 and
      // changes nothing.
      const by = pull.current?.by ?? 0;
      forget();
      if (open ? by < -PULL : by > PULL) setOpen(!open);
    },
    onPointerCancel: forget,
  };
  function forget() {
    pull.current = undefined;
    panel.current?.removeAttribute("style");
  }

  return (
    <>
      <div className={styles.edge} {...touch} />
      <div className={styles.drawer} data-open={open || undefined} inert={!open} {...touch}>
        <button
          type="button"
          className={styles.shade}
          aria-label={loadString("IDS_CLOSE_BTN")}
          onClick={() => setOpen(false)}
        />
        <nav
          ref={panel}
          className={styles.panel}
          data-folding={app.isFoldingDevice || undefined}
          tabIndex={-1}
          aria-label={loadString("IDS_MENU")}
        >
          <header className={styles.head}>
            <Logo height={30} />
            <div className={styles.login}>
              <span className={styles.user}>{app.kernel.login.user}</span>
              <button
                type="button"
                className={styles.disconnect}
                onClick={() => void app.line.onDisconnect()}
              >
                {loadString("IDS_DISCONNECT")}
              </button>
            </div>
          </header>
          {groups.map((group) => (
            <ul key={group[0][0]} className={styles.group}>
              {group.map(([label, icon, run, realOnly]) => (
                <li key={label}>
                  <button
                    type="button"
                    className={styles.entry}
                    disabled={realOnly && !app.kernel.login.real}
                    onClick={() => void run(app)}
                  >
                    <Icon name={icon} />
                    {loadString(label)}
                  </button>
                </li>
              ))}
            </ul>
          ))}
        </nav>
      </div>
    </>
  );
}
