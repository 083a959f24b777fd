import { Button } from "#/app/kit/Button";
import { Icon, type IconName } from "#/app/kit/Icon";
import styles from "./EmptyPage.module.css";

/** Says that there is nothing, and what would change that. It waits a moment: after a logon the rows may be on their way. */
export function EmptyPage(props: { icon: IconName; text: string; action: string; onAction: () => void }) {
  return (
    <div className={styles.empty}>
      <Icon name={props.icon} size={40} />
      <p>{props.text}</p>
      <Button onPress={props.onAction}>{props.action}</Button>
    </div>
  );
}
