/*
 * Lets the user pick an instrument, for the chart or for an order. `choice.list` decides what is
 * drawn: nothing, the popup of subscribed instruments, or the browser of all. Both lists bring
 * their own dialog, so `Guarded` gets a frame to hold the wait or the error notice.
 */
import type { ReactNode } from "react";
import { lazyScreen } from "#/app/kit/lazyScreen";
import { Modal, ModalLayer } from "#/app/kit/overlays/Modal";
import type { InstrumentId } from "#/core/ids";
import { loadString } from "#/core/strings";
import type { App } from "../App";
import { currencyList } from "../navigation/CurrencyChoice";
import { CurrencyBrowserView } from "../screens";
import styles from "./CurrencyChoiceView.module.css";
import { Guarded } from "./Guarded";

const PopupMenu = lazyScreen(async () => (await import("#/app/kit/overlays/PopupMenu")).PopupMenu);

/** The picker's commands: an instrument's id above this. */
const FIRST_CURRENCY = 100;
/**
 * Lies just below the first instrument's command, so the two cannot meet: id 0 becomes 100, id 7
 * becomes 107.
 */
const MORE_CURRENCIES = 99;

/** The list of instruments with quotes, and behind its last row the browser of all. */
export function CurrencyChoiceView({ app }: { app: App }) {
  const { kernel, dialogs, currencyChoice: choice } = app;
  if (choice.list === currencyList.nothing) return null;
  // Used only while the list is loading or has failed. It can be closed like the list itself, so
  // the user is not held there.
  const frame = (content: ReactNode) => (
    <Modal
      label={loadString("IDS_INSTRUMENT")}
      layer={ModalLayer.menu}
      place="sheet"
      className={styles.awaited}
      closeOnBackdrop
      onBack={() => choice.close()}
    >
      {content}
    </Modal>
  );
  if (choice.list === currencyList.all) {
    return (
      <Guarded frame={frame}>
        <CurrencyBrowserView root={app.root} cancel={(currency) => void choice.addedCurrency(currency)} />
      </Guarded>
    );
  }

  // Spreading makes a new array, so the sorting leaves the storage's own order alone.
  const rows = [...kernel.storage.currencies.values()]
    .filter((currency) => currency.isSubscribed())
    .sort((one, other) => (one.name < other.name ? -1 : 1))
    .map(({ id, name }) => ({ label: name, command: FIRST_CURRENCY + id }));
  return (
    <Guarded frame={frame}>
      <PopupMenu
        visible
        title={choice.isForOrder ? loadString("IDS_INSTRUMENT") : ""}
        items={[...rows, { label: loadString("IDS_MORE_CURRENCIES"), command: MORE_CURRENCIES }]}
        selected={FIRST_CURRENCY + (choice.isForOrder ? dialogs.currency : kernel.chart_currency)}
        onCommand={(command) => {
          // Returns before `close`, as the choice goes on in the browser.
          if (command === MORE_CURRENCIES) return choice.browseAll();
          choice.close();
          // Turns the command back into an id, 107 into 7. A lower command closes the menu and
          // chooses nothing.
          if (command >= FIRST_CURRENCY)
            void choice.chooseCurrency((command - FIRST_CURRENCY) as InstrumentId);
        }}
      />
    </Guarded>
  );
}
