/*
 * Draws a vertical list whose rows are dragged into a new order by mouse, touch or keyboard. The
 * list holds no order itself: it derives keys from `items`, dnd-kit matches rows by these keys,
 * and a drop turns two keys back into indexes for `onReorder`. The owner must pass the new array
 * back as `items`, or the rows return to their old places.
 */
import {
  closestCenter,
  DndContext,
  type DragEndEvent,
  KeyboardSensor,
  MouseSensor,
  TouchSensor,
  useSensor,
  useSensors,
} from "@dnd-kit/core";
import {
  arrayMove,
  SortableContext,
  sortableKeyboardCoordinates,
  useSortable,
  verticalListSortingStrategy,
} from "@dnd-kit/sortable";
import type { KeyboardEventHandler, ReactNode } from "react";
import { Icon } from "#/app/kit/look/Icon";
import styles from "./ReorderList.module.css";

/** How long a finger rests on a row before it lifts; a shorter touch scrolls. */
const LIFT_MS = 250;

export interface ReorderListProps<Item> {
  items: readonly Item[];
  /** Unique, and not 0. */
  keyOf: (item: Item) => string | number;
  /** For screen readers. */
  nameOf: (item: Item) => string;
  renderItem: (item: Item) => ReactNode;
  /** The items in their new order. */
  onReorder: (items: Item[]) => void;
  className?: string;
}

/** A long press lifts a row. With the keyboard, the handle does: space, arrows, space. */
export function ReorderList<Item>({
  items,
  keyOf,
  nameOf,
  renderItem,
  onReorder,
  className = "",
}: ReorderListProps<Item>) {
  // A mouse has to move 6 pixels before a drag starts, so that plain clicks still reach what the
  // row contains. A finger that strays more than 8 pixels during the delay gives up the lift.
  const sensors = useSensors(
    useSensor(MouseSensor, { activationConstraint: { distance: 6 } }),
    useSensor(TouchSensor, { activationConstraint: { delay: LIFT_MS, tolerance: 8 } }),
    useSensor(KeyboardSensor, { coordinateGetter: sortableKeyboardCoordinates }),
  );
  const keys = items.map(keyOf);
  const drop = ({ active, over }: DragEndEvent) => {
    // `over` is null when the row is dropped on no target; a row dropped on itself changes
    // nothing, so neither is reported.
    if (over && over.id !== active.id) {
      // With keys a, b, c, dropping a on c moves index 0 to 2 and gives b, c, a.
      onReorder(arrayMove([...items], keys.indexOf(active.id), keys.indexOf(over.id)));
    }
  };
  // Spoken as place and count, without words to translate: index 1 of five rows gives "2 / 5".
  const place = ({ over }: { over: { id: string | number } | null }) =>
    over ? `${keys.indexOf(over.id) + 1} / ${keys.length}` : undefined;
  const announcements = {
    onDragStart: () => undefined,
    onDragOver: place,
    onDragEnd: place,
    onDragCancel: () => undefined,
  };
  return (
    <DndContext
      sensors={sensors}
      collisionDetection={closestCenter}
      onDragEnd={drop}
      accessibility={{ announcements, screenReaderInstructions: { draggable: "" } }}
    >
      <SortableContext items={keys} strategy={verticalListSortingStrategy}>
        <ul className={`${styles.list} ${className}`}>
          {items.map((item) => (
            <ReorderRow key={keyOf(item)} id={keyOf(item)} name={nameOf(item)}>
              {renderItem(item)}
            </ReorderRow>
          ))}
        </ul>
      </SortableContext>
    </DndContext>
  );
}

function ReorderRow({ id, name, children }: { id: string | number; name: string; children: ReactNode }) {
  const row = useSortable({ id });
  // Only the handle gets the key listener, so that keys pressed in controls inside the row do not
  // lift it. The other listeners cover the whole row.
  const { onKeyDown, ...lift } = row.listeners ?? {};
  const moved = row.transform ? `translateY(${row.transform.y}px)` : undefined;
  return (
    <li
      ref={row.setNodeRef}
      className={styles.row}
      data-lifted={row.isDragging || undefined}
      style={{ transform: moved, transition: row.transition }}
      onContextMenu={(event) => event.preventDefault()}
      {...lift}
    >
      <button
        type="button"
        className={styles.handle}
        {...row.attributes}
        aria-roledescription={undefined}
        aria-label={`↕ ${name}`}
        onKeyDown={onKeyDown as KeyboardEventHandler}
      >
        <Icon name="drag" />
      </button>
      {children}
    </li>
  );
}
