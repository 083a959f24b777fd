import { ListeningScreen } from "#/app/kit/ListeningScreen";
import type { FormProps } from "#/app/kit/root";
import { ClOperType } from "#/core/enums";
import type { AppEvent } from "#/core/events";

/** Closes with the line and applies nothing: what it holds may not be meant for whoever logs in next. */
export class SettingsScreen<Props extends FormProps = FormProps> extends ListeningScreen<Props> {
  override onProcess({ code }: AppEvent): boolean {
    if (code === ClOperType.eDisconnected || code === ClOperType.eTotalDisconnected) this.owner.cancel();
    return false;
  }
}

/** Edits a copy of some settings, which only `commit` applies. */
export abstract class SettingsForm<Values extends object> extends SettingsScreen {
  abstract readonly values: Values;

  abstract commit(): Promise<void>;

  change(values: Partial<Values>): void {
    Object.assign(this.values, values);
    this.redraw();
  }
}
