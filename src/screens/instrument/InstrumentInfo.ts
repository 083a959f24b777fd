import type { InstrumentInfoProps } from "#/app/kit/root";
import { Screen } from "#/app/kit/Screen";
import { ClOperType } from "#/core/enums";
import type { AppEvent } from "#/core/events";
import { buildItems } from "./specification";

/** An instrument's terms as they were when the sheet opened. */
export class InstrumentInfo extends Screen<InstrumentInfoProps> {
  readonly currency = this.kernel.getCurrency(this.kernel.storage.instrumentInfo.idCurrency);
  readonly items = buildItems(this.kernel.storage);

  private get kernel() {
    return this.owner.root.kernel;
  }

  override shown(): void {
    this.owner.root.addRecipient(this);
  }

  /** However the sheet goes, the next one can be asked for. */
  override removed(): void {
    this.owner.root.removeRecipient(this);
    this.kernel.cancelInstrumentInfo();
  }

  override onProcess(event: AppEvent): boolean {
    if (event.code === ClOperType.eDisconnected) this.owner.close();
    return false;
  }
}
