import { Button } from "#/app/kit/Button";
import { Icon, type IconName } from "#/app/kit/look/Icon";
import styles from "./EmptyPage.module.css";

interface EmptyPageProps {
  icon: IconName;
  text: string;
  action: string;
  onAction: () => void;
  /** False while the server may still be listing the rows. */
  isSure?: boolean;
}

/** Says that there is nothing, and what would change that. It waits a moment: after a logon the rows may be on their way. */
export function EmptyPage(props: EmptyPageProps) {
  return (
    <div className={styles.empty} data-unsure={props.isSure === false || undefined}>
      <Icon name={props.icon} size={40} />
      <p>{props.text}</p>
      <Button onPress={props.onAction}>{props.action}</Button>
    </div>
  );
}
