import type { Kernel } from "#/connection/Kernel";
import type { ScreenProps } from "./root";
import { Screen } from "./Screen";

/** A screen that works with the engine: `onProcess` hears its events for as long as the screen is shown. */
export class ListeningScreen<Owner extends ScreenProps> extends Screen<Owner> {
  get kernel(): Kernel {
    return this.owner.root.kernel;
  }

  override shown(): void {
    this.owner.root.addRecipient(this);
  }

  override removed(): void {
    this.owner.root.removeRecipient(this);
  }
}
