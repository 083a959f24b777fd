/*
 * A form for one server address, used both to add and to change. The fields are plain text in
 * local state and are checked only on commit, which hands the trimmed host, the port as a number
 * and the switch to onAdd or onEdit. Deleting is offered for an existing address and asks first.
 */
import { useState } from "react";
import { Button } from "#/app/kit/Button";
import { TextField } from "#/app/kit/inputs/Field";
import { Switch } from "#/app/kit/inputs/Switch";
import { KeyboardAvoidingViewWR } from "#/app/kit/layout/KeyboardRoom";
import { ToolBar } from "#/app/kit/layout/ToolBar";
import { confirmationBox, messageBox } from "#/core/dialogs";
import { fromNumber, sprintf } from "#/core/format";
import { loadString } from "#/core/strings";
import { plainText } from "#/core/typedText";
import styles from "./NetAddressView.module.css";
import type { Addr, AddrValues } from "./NetSettings";

export interface NetAddressProps {
  /** The address to change; left out, a new one is made. */
  address?: Addr;
  /**
   * The form does not call cancel after onAdd, onEdit or onDelete, so these handlers have to close
   * it themselves.
   */
  onAdd: (values: AddrValues) => void;
  onEdit: (values: AddrValues, id: number) => void;
  onDelete: (id: number) => void;
  cancel: () => void;
}

/** Stored lists join hosts and ports with ":" and "|", so neither may hold them. */
export const isHost = (text: string): boolean => /^[^\s:|]+$/.test(text);
/**
 * The digit test is needed besides the range, because Number() also reads "1e3" as 1000. Leading
 * zeros pass, so "00080" is port 80, while 65536 has five digits but fails the range.
 */
export const isPort = (text: string): boolean =>
  /^\d{1,5}$/.test(text) && Number(text) >= 1 && Number(text) <= 65535;

export function NetAddressView({ address, onAdd, onEdit, onDelete, cancel }: NetAddressProps) {
  // The address is read only when the form mounts; a later change of the prop does not reach the
  // fields.
  const [host, setHost] = useState(address?.host ?? "");
  const [port, setPort] = useState(address ? fromNumber(address.port) : "");
  const [active, setActive] = useState(address?.active ?? false);

  const commit = () => {
    // The host is checked first, so when both fields are wrong the message names the host alone.
    const wrong = !isHost(host.trim())
      ? "IDS_ADDRESS_FIELD"
      : !isPort(port.trim())
        ? "IDS_PORT_FIELD"
        : undefined;
    if (wrong) return messageBox(sprintf(loadString("IDS_FIELD_HAS_BAD_FORMAT"), loadString(wrong)));
    // Number() skips blanks at the ends, so " 443 " becomes 443 without a trim.
    const values = { host: host.trim(), port: Number(port), active };
    // The id goes back with the values because the list finds the row by it; a new address gets
    // its id from the list.
    if (address) onEdit(values, address.id);
    else onAdd(values);
  };
  const askDelete = (id: number) =>
    confirmationBox(
      loadString("IDS_DELETE_NETWORK_ADDRESS"),
      loadString("IDS_NO"),
      loadString("IDS_YES"),
      () => {},
      () => onDelete(id),
    );

  return (
    <KeyboardAvoidingViewWR className={styles.page}>
      <ToolBar title={loadString("IDS_CONNECTION_ADDRESS")} onBack={cancel} />
      <div className={styles.fields}>
        <TextField
          label={loadString("IDS_ADDRESS_FIELD")}
          value={host}
          onChange={(text) => setHost(plainText(text))}
          onSubmit={commit}
          autoComplete="off"
          enterKeyHint="done"
        />
        <TextField
          label={loadString("IDS_PORT_FIELD")}
          value={port}
          onChange={(text) => setPort(plainText(text))}
          onSubmit={commit}
          inputMode="numeric"
          autoComplete="off"
          enterKeyHint="done"
        />
        <Switch label={loadString("IDS_ACTIVE_FIELD")} on={active} onChange={() => setActive(!active)} />
        <Button kind="main" onPress={commit}>
          {loadString(address ? "IDS_UPDATE" : "IDS_ADD")}
        </Button>
        {address && (
          <Button kind="text" onPress={() => askDelete(address.id)}>
            {loadString("IDS_DELETE_ADDRESS")}
          </Button>
        )}
      </div>
    </KeyboardAvoidingViewWR>
  );
}
