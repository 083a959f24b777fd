/*
 * Lists the details of a newly issued account as label and value pairs, with two switches and a
 * confirm button under them. The switches and the leaving flag are state of this component alone
 * and start as false. The button opens up once the second switch is on, and a press hands the
 * first switch's value and the password to the root.
 */
import { useState } from "react";
import { Button } from "#/app/kit/Button";
import { Switch } from "#/app/kit/inputs/Switch";
import { ToolBar } from "#/app/kit/layout/ToolBar";
import type { AccountConfirmProps } from "#/app/kit/root";
import { loadString } from "#/core/strings";
import styles from "../confirm.module.css";

/** Shows what the server has issued for a new account. The form leaves only when the user has stored it. */
export function AccountConfirmView(props: AccountConfirmProps) {
  const [autoSave, setAutoSave] = useState(false);
  const [stored, setStored] = useState(false);
  // Is set on the first press and not set back here, so the button stays disabled while the root
  // works on the confirmation.
  const [leaving, setLeaving] = useState(false);
  // The string ids also serve as React keys below, so an id may stand in this list only once.
  const rows = [
    ["IDS_ACCOUNT_ID", props.accountId],
    ["IDS_TYPE", props.accountType],
    ["IDS_LOGIN_FIELD", props.account],
    ["IDS_PASSWORD", props.accountPassword],
    ["IDS_PHONE_PASSWORD", props.accountPhone],
  ] as const;
  const confirm = () => {
    setLeaving(true);
    void props.root.accountConfirm(autoSave, props.accountPassword);
  };
  return (
    <>
      <ToolBar title={loadString("IDS_NEW_DEMO_ACCOUNT")} />
      <div className={styles.page}>
        <dl className={styles.rows}>
          {rows.map(([label, value]) => (
            <div key={label} className={styles.row}>
              <dt>{loadString(label)}</dt>
              <dd>{value}</dd>
            </div>
          ))}
        </dl>
        <Switch
          label={loadString("IDS_AUTOSAVE_FIELD")}
          on={autoSave}
          onChange={() => setAutoSave(!autoSave)}
        />
        <p className={styles.reminder}>{loadString("IDS_SAVE_DATA_FIELD")}</p>
        <Switch
          className={styles.last}
          label={loadString("IDS_CREDENTIAL_STORED")}
          on={stored}
          onChange={() => setStored(!stored)}
        />
        <Button kind="main" className={styles.confirm} disabled={!stored || leaving} onPress={confirm}>
          {loadString("IDS_OK")}
        </Button>
      </div>
    </>
  );
}
