/*
 * Lists the saved logins in a modal sheet, each with one button that picks it and another that
 * removes it. It keeps no state: the logins and the chosen one come in as props, and every tap
 * goes out through a callback.
 */
import { Button, ButtonRow, IconButton } from "#/app/kit/Button";
import { Modal } from "#/app/kit/overlays/Modal";
import { loadString } from "#/core/strings";
import styles from "./LoginList.module.css";

/**
 * Users must be distinct, since they serve as React keys. Neither picking nor removing closes the
 * sheet from within, so the caller's pick has to do that.
 */
interface LoginListProps {
  users: readonly string[];
  chosen: string;
  pick: (user: string) => void;
  remove: (user: string) => void;
  close: () => void;
}

export function LoginList({ users, chosen, pick, remove, close }: LoginListProps) {
  const title = loadString("IDS_SELECT_LOGIN");
  return (
    <Modal label={title} place="sheet" closeOnBackdrop onBack={close}>
      <h2 className={styles.title}>{title}</h2>
      <ul className={styles.users}>
        {users.map((user) => (
          <li key={user} className={styles.row}>
            <button
              type="button"
              className={styles.user}
              aria-current={user === chosen || undefined}
              onClick={() => pick(user)}
            >
              {user}
            </button>
            <IconButton
              icon="delete"
              label={`${loadString("IDS_REMOVE")} ${user}`}
              onPress={() => remove(user)}
            />
          </li>
        ))}
      </ul>
      <ButtonRow>
        <Button onPress={close}>{loadString("IDS_CANCEL")}</Button>
      </ButtonRow>
    </Modal>
  );
}
