/*
 * Draws the editor of the quotes list: a search field, rows to tick and drag, buttons to remove
 * and add, a sort menu and the browser for new instruments. It keeps no state of its own: it reads
 * the Currencies screen at each drawing, and touches go back to the methods there, which change
 * the state and ask for a redraw. The browser is mounted only while the form type asks for it, so
 * it starts afresh at each opening.
 */
import { Button, IconButton } from "#/app/kit/Button";
import { useBackKey } from "#/app/kit/backKeys";
import { SearchField } from "#/app/kit/inputs/SearchField";
import { ReorderList } from "#/app/kit/layout/ReorderList";
import { ToolBar } from "#/app/kit/layout/ToolBar";
import { Icon } from "#/app/kit/look/Icon";
import { PopupMenu } from "#/app/kit/overlays/PopupMenu";
import type { FormProps } from "#/app/kit/root";
import { useScreen } from "#/app/kit/Screen";
import { loadString } from "#/core/strings";
import { Currencies, formType, SORT_BY_NAME } from "./Currencies";
import styles from "./CurrenciesView.module.css";
import { CurrencyBrowserView } from "./CurrencyBrowserView";
import { InstrumentRow } from "./InstrumentRow";

export function CurrenciesView(props: FormProps) {
  const screen = useScreen(Currencies, props);
  // Leaves without storing the order, whereas the arrow of the tool bar runs commit(), which
  // stores it first.
  useBackKey(() => screen.onBackPressed());
  // The list gets only the rows that pass the filter, so a drag reports those alone, and
  // onDragEnd() has to fit them in among the hidden ones.
  return (
    <>
      <ToolBar title={loadString("IDS_USED_CURRENCIES")} onBack={() => void screen.commit()}>
        <IconButton icon="sort" label={loadString("IDS_SORT")} onPress={() => screen.openMenu()} />
      </ToolBar>
      <SearchField value={screen.filter} onChange={(text) => screen.onChangeFilter(text)} />
      <div className={styles.scroll}>
        <ReorderList
          items={screen.rows}
          keyOf={({ id }) => id}
          nameOf={({ name }) => name}
          renderItem={({ id, name, fullname }) => (
            <InstrumentRow
              name={name}
              fullname={fullname}
              checked={screen.isChecked(id)}
              disabled={screen.isBusy(id)}
              onPress={() => screen.onChangeChecked(id)}
              onInfo={() => props.root.showInstrumentInfo(id)}
            />
          )}
          onReorder={(rows) => screen.onDragEnd(rows)}
        />
      </div>
      <div className={styles.foot}>
        <Button disabled={!screen.canUnsubscribe} onPress={() => screen.onUnsubscribe()}>
          {loadString("IDS_REMOVE_FIELD")}
        </Button>
        <Button disabled={!screen.canUnsubscribeAll} onPress={() => screen.onUnsubscribeAll()}>
          {loadString("IDS_REMOVE_ALL_FIELD")}
        </Button>
        <Button kind="main" onPress={() => screen.setFormType(formType.addCurrency)}>
          <Icon name="add" size={20} />
          {loadString("IDS_ADD")}
        </Button>
      </div>
      <PopupMenu
        visible={screen.menuVisible}
        title={loadString("IDS_SORT")}
        items={[{ label: loadString("IDS_INSTRUMENT"), command: SORT_BY_NAME }]}
        onCommand={(command) => screen.onMenu(command)}
      />
      {screen.formType === formType.addCurrency && (
        <CurrencyBrowserView root={props.root} cancel={() => screen.setFormType(formType.nothing)} />
      )}
    </>
  );
}
