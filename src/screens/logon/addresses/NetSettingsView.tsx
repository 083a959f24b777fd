/*
 * Draws the server addresses from a NetSettings object in one of three forms: the editor of one
 * address, the list in editing mode with dragging, deleting and adding, or the plain list with
 * sorting and reset. Presses call methods of that object, which change its copies of the lists and
 * redraw, so nothing is held in the view itself. The arrow of the editing mode saves and returns
 * to the plain list; the arrow of the plain list saves and closes the form.
 */
import { Button, IconButton } from "#/app/kit/Button";
import { useBackKey } from "#/app/kit/backKeys";
import { Switch } from "#/app/kit/inputs/Switch";
import { PageTabs } from "#/app/kit/layout/PageTabs";
import { ReorderList } from "#/app/kit/layout/ReorderList";
import { ToolBar } from "#/app/kit/layout/ToolBar";
import { Icon } from "#/app/kit/look/Icon";
import { useScreen } from "#/app/kit/Screen";
import { fromNumber } from "#/core/format";
import { loadString } from "#/core/strings";
import { NetAddressView } from "./NetAddressView";
import { type Addr, NetSettings, type NetSettingsProps } from "./NetSettings";
import styles from "./NetSettingsView.module.css";

export function NetSettingsView(props: NetSettingsProps) {
  const screen = useScreen(NetSettings, props);
  // Has to stand above the early return for the editor, since React needs the same hooks in the
  // same order on each render.
  useBackKey(() => screen.onBackPressed());
  const { editing } = screen;
  // The editor takes the place of the whole list. "add" counts as true here as well, and is passed
  // on as no address, which makes the editor start empty.
  if (editing) {
    return (
      <NetAddressView
        address={editing === "add" ? undefined : editing}
        onAdd={(values) => screen.onAddAddress(values)}
        onEdit={(values, id) => screen.onEditAddress(values, id)}
        onDelete={(id) => screen.deleteAddress(id)}
        cancel={() => screen.edit(undefined)}
      />
    );
  }

  const caption = loadString("IDS_CONNECTION_SETTINGS");
  // Deleting from a row in editing mode happens at once, while the editor's own delete button asks
  // first.
  return screen.editingMode ? (
    <>
      <ToolBar title={caption} onBack={() => screen.setEditingMode(false)} />
      <ListChoice screen={screen} />
      <div className={styles.scroll}>
        <ReorderList
          items={screen.list}
          keyOf={(row) => `address ${row.id}`}
          nameOf={addressText}
          renderItem={(row) => (
            <>
              <Address screen={screen} row={row} />
              <IconButton
                icon="delete"
                label={`${loadString("IDS_DELETE")} ${addressText(row)}`}
                onPress={() => screen.deleteAddress(row.id)}
              />
            </>
          )}
          onReorder={(rows) => screen.reorder(rows)}
        />
      </div>
      <div className={styles.foot}>
        <Button kind="main" onPress={() => screen.edit("add")}>
          <Icon name="add" size={20} />
          {loadString("IDS_ADD")}
        </Button>
      </div>
    </>
  ) : (
    <>
      <ToolBar title={caption} onBack={() => void screen.leave()}>
        <IconButton icon="edit" label={loadString("IDS_EDIT")} onPress={() => screen.setEditingMode(true)} />
      </ToolBar>
      <ListChoice screen={screen} />
      <div className={styles.scroll}>
        <Switch
          className={styles.sorting}
          label={loadString("IDS_AUTO_SORT_ADDRESSES")}
          on={screen.auto_sort}
          onChange={() => screen.toggleSorting()}
        />
        <ul className={styles.rows}>
          {screen.list.map((row) => (
            <li key={row.id} className={styles.row}>
              <Address screen={screen} row={row} />
            </li>
          ))}
        </ul>
      </div>
      <div className={styles.foot}>
        <Button onPress={() => screen.askReset()}>
          <Icon name="refresh" size={20} />
          {loadString("IDS_RESET_FIELD")}
        </Button>
      </div>
    </>
  );
}

/** The real addresses or the demo ones. */
function ListChoice({ screen }: { screen: NetSettings }) {
  // The numbers 0 for real and 1 for demo are used in pages, selected and onSelect, and have to
  // agree in all three. A switch changes only which list is shown; changes made in the other one
  // stay in its copy and go along with the next save.
  return (
    <PageTabs
      label={loadString("IDS_SERVER_TYPE")}
      pages={[
        [0, loadString("IDS_REAL")],
        [1, loadString("IDS_DEMO")],
      ]}
      selected={screen.isReal ? 0 : 1}
      onSelect={(list) => screen.showList(list === 0)}
    />
  );
}

/**
 * Also names the row for dragging and in the button labels, so that a screen reader can tell the
 * rows apart. The blanks around the colon are for display; host and port are saved separately.
 */
const addressText = ({ host, port }: Addr): string => `${host} : ${fromNumber(port)}`;

/** The point switches the address on and off, the text opens its editor. */
function Address({ screen, row }: { screen: NetSettings; row: Addr }) {
  const text = addressText(row);
  // React would write a false data attribute as "false", and a style that asks only for its
  // presence would still match; undefined leaves it out. The bdi element keeps host and port in
  // order on a right-to-left page.
  return (
    <>
      <button
        type="button"
        role="switch"
        aria-checked={row.active}
        aria-label={`${loadString("IDS_ACTIVE_FIELD")} ${text}`}
        className={styles.status}
        data-used={screen.isInUse(row) || undefined}
        onClick={() => screen.changeActive(row.id)}
      />
      <button
        type="button"
        className={styles.address}
        data-used={screen.isInUse(row) || undefined}
        onClick={() => screen.edit(row)}
      >
        <bdi>{text}</bdi>
        {!screen.editingMode && <Icon name="open" size={20} />}
      </button>
    </>
  );
}
