/*
 * Draws the filter dialog in a modal: the day ranges, the tick lists, the record count, the
 * buttons and, on demand, a calendar. FilterDialog holds the state, and its methods redraw after a
 * change. The tick lists differ: a press changes the MultiSelect directly, and the view then asks
 * for the redraw itself. Cancel goes straight to the owner, while OK goes through `ok`, which may
 * refuse the count.
 */
import { Button, ButtonRow } from "#/app/kit/Button";
import { CheckButtonNoWidth } from "#/app/kit/inputs/CheckButton";
import { DatePicker } from "#/app/kit/inputs/DatePicker";
import { Chapter } from "#/app/kit/layout/Chapter";
import { finishTyping } from "#/app/kit/layout/keyboard";
import { Icon } from "#/app/kit/look/Icon";
import box from "#/app/kit/overlays/MessageBox.module.css";
import { Modal } from "#/app/kit/overlays/Modal";
import { useScreen } from "#/app/kit/Screen";
import { loadString } from "#/core/strings";
import { type Bound, FilterDialog, type FilterProps } from "./FilterDialog";
import styles from "./FilterView.module.css";
import type { MultiSelect } from "./MultiSelect";

/**
 * `dialog.picking` both shows the calendar and names the bound that it edits. Opening it for a
 * bound starts from that bound's day; confirming or cancelling sets `picking` back to undefined,
 * which takes the calendar away.
 */
export function FilterView(props: FilterProps) {
  const dialog = useScreen(FilterDialog, props);
  const title = loadString(props.fields.title);
  return (
    <Modal label={title} place="form" onBack={props.cancel}>
      <div className={box.box}>
        <h2 className={styles.title}>{title}</h2>
        <div className={styles.body}>
          {dialog.ranges.map(([from, to]) => (
            <div key={from.field.key} className={styles.group}>
              <BoundRow dialog={dialog} bound={from} />
              <BoundRow dialog={dialog} bound={to} />
            </div>
          ))}
          {dialog.lists.map(({ key, title, list }) => (
            <Chapter key={key} title={loadString(title)}>
              <MultiSelectView title={loadString(title)} list={list} onChange={() => dialog.redraw()} />
            </Chapter>
          ))}
          <CountRow dialog={dialog} />
        </div>
        <ButtonRow>
          <Button onPress={props.cancel}>{loadString("IDS_CANCEL")}</Button>
          <Button kind="main" onPress={() => dialog.ok()}>
            {loadString("IDS_OK")}
          </Button>
        </ButtonRow>
      </div>
      {dialog.picking && (
        <DatePicker
          value={dialog.picking.day}
          onConfirm={(day) => dialog.pick(day)}
          onCancel={() => dialog.openPicker(undefined)}
        />
      )}
    </Modal>
  );
}

/**
 * The button stays in place with its day while the bound is off, but cannot be pressed. Its spoken
 * label joins the field's name and the day, since the day alone would not tell the two ends of a
 * range apart.
 */
function BoundRow({ dialog, bound }: { dialog: FilterDialog; bound: Bound }) {
  const label = loadString(bound.field.label);
  return (
    <div className={styles.row}>
      <CheckButtonNoWidth label={label} checked={bound.checked} onPress={() => dialog.toggleBound(bound)} />
      <button
        type="button"
        className={styles.field}
        aria-label={`${label} ${bound.text}`}
        aria-haspopup="dialog"
        disabled={!bound.checked}
        onClick={() => dialog.openPicker(bound)}
      >
        <Icon name="date_picker" size={20} />
        {bound.text}
      </button>
    </div>
  );
}

/**
 * The input shows the text just as typed, so it may be empty or unfinished until `ok` looks at it.
 * Focus selects the whole text, so that typing replaces the old count. Enter runs finishTyping and
 * does not call `ok`.
 */
function CountRow({ dialog }: { dialog: FilterDialog }) {
  const label = loadString("IDS_LAST_COUNT_RECORDS");
  return (
    <div className={`${styles.group} ${styles.row}`}>
      <CheckButtonNoWidth label={label} checked={dialog.isLastChecked} onPress={() => dialog.toggleLast()} />
      <input
        className={styles.field}
        aria-label={label}
        value={dialog.lastStr}
        disabled={!dialog.isLastChecked}
        inputMode="numeric"
        maxLength={14}
        autoComplete="off"
        onChange={(event) => dialog.typeLast(event.target.value)}
        onFocus={(event) => event.target.select()}
        onKeyDown={(event) => event.key === "Enter" && finishTyping()}
      />
    </div>
  );
}

/**
 * The list is changed in place, which React does not notice. Each press must therefore be followed
 * by `onChange`, or the boxes would go on showing the old ticks.
 */
function MultiSelectView({ title, list, onChange }: { title: string; list: MultiSelect; onChange(): void }) {
  return (
    <fieldset className={styles.group} aria-label={title}>
      <CheckButtonNoWidth
        className={styles.all}
        label={loadString("IDS_ALL_TYPES")}
        checked={list.isAllTypesChecked}
        onPress={() => {
          list.onAllTypesClick();
          onChange();
        }}
      />
      {list.items.map(({ id, label, checked }, i) => (
        <CheckButtonNoWidth
          // biome-ignore lint/suspicious/noArrayIndexKey: the items never move, and may share bits and name
          key={i}
          label={<bdi>{label}</bdi>}
          checked={checked}
          onPress={() => {
            // The list is told the item's id, not its position; the index serves only as the React
            // key.
            list.changeActive(id);
            onChange();
          }}
        />
      ))}
    </fieldset>
  );
}
