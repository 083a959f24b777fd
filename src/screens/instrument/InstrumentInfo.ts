import { ListeningScreen } from "#/app/kit/ListeningScreen";
import type { InstrumentInfoProps } from "#/app/kit/root";
import { ClOperType } from "#/core/enums";
import type { AppEvent } from "#/core/events";
import { buildItems } from "./specification";

/** An instrument's terms as they were when the sheet opened. */
export class InstrumentInfo extends ListeningScreen<InstrumentInfoProps> {
  readonly currency = this.kernel.getCurrency(this.kernel.storage.instrumentInfo.idCurrency);
  readonly items = buildItems(this.kernel.storage);

  /** However the sheet goes, the next one can be asked for. */
  override removed(): void {
    super.removed();
    this.kernel.cancelInstrumentInfo();
  }

  override onProcess(event: AppEvent): boolean {
    if (event.code === ClOperType.eDisconnected) this.owner.close();
    return false;
  }
}
