import { Icon } from "#/app/kit/look/Icon";
import { loadString } from "#/core/strings";

/** Whether a deal opens a position of its own against an opposite one. */
export function Lock({ on }: { on: boolean }) {
  return (
    <span role="img" aria-label={loadString(on ? "IDS_LOCK_" : "IDS_NO_LOCK_")}>
      <Icon name={on ? "lock" : "unlock_positions"} size={16} />
    </span>
  );
}
