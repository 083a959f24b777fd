/*
 * Lets the user choose which successful operations are reported, with one switch per kind. The
 * switches edit a copy read from the kernel when the form is made. Leaving by the tool bar hands
 * all the flags to the root and closes the form; the back key closes it with nothing applied.
 */
import type { FormProps } from "#/app/kit/root";
import { useScreen } from "#/app/kit/Screen";
import { FormPage, Panel, SwitchRow } from "./rows";
import { SettingsForm } from "./SettingsScreen";

/**
 * The first item must be a key of `values`: `as const` keeps it literal, and the form's type is
 * derived from it.
 */
const switches = [
  ["deals", "IDS_SHOW_DEAL_OPER"],
  ["orders", "IDS_SHOW_ORD_OPER"],
  ["balance", "IDS_SHOW_BAL_OPER"],
] as const;

/** Which successes are worth a message. */
class MiscSettings extends SettingsForm<Record<(typeof switches)[number][0], boolean>> {
  readonly values = {
    deals: this.kernel.show_deal_res,
    orders: this.kernel.show_order_res,
    balance: this.kernel.show_balance_res,
  };

  async commit(): Promise<void> {
    const { deals, orders, balance } = this.values;
    // The flags go by position. Should this call reject, the form stays open.
    await this.owner.root.applyMiscSettings(deals, orders, balance);
    this.owner.cancel();
  }
}

export function MiscSettingsView(props: FormProps) {
  const form = useScreen(MiscSettings, props);
  return (
    <FormPage title="IDS_MISC_SETTINGS_TITLE" commit={() => form.commit()} cancel={props.cancel}>
      <Panel>
        {switches.map(([name, label]) => (
          <SwitchRow
            key={name}
            label={label}
            on={form.values[name]}
            onChange={(on) => form.change({ [name]: on })}
          />
        ))}
      </Panel>
    </FormPage>
  );
}
