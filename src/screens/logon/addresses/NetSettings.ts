import { ListeningScreen } from "#/app/kit/ListeningScreen";
import type { FormProps } from "#/app/kit/root";
import { ConnAddr } from "#/connection/Connection";
import { confirmationBox } from "#/core/dialogs";
import { ClOperType } from "#/core/enums";
import type { AppEvent } from "#/core/events";
import { readInteger } from "#/core/numbers";
import { loadCompany } from "#/core/resources";
import { loadString } from "#/core/strings";

export interface NetSettingsProps extends FormProps {
  /** The line was lost while logged in: back to the main page, where it is being restored. */
  onReconnect: () => void;
}

/** One row of the lists. */
export interface Addr {
  host: string;
  port: number;
  active: boolean;
  /** Came from the broker; his next list may take it away again. */
  system: boolean;
  /** Known by it while the form is open. */
  readonly id: number;
}

export type AddrValues = Pick<Addr, "host" | "port" | "active">;

/** The two lists of server addresses, real and demo, on copies that the engine takes back. */
export class NetSettings extends ListeningScreen<NetSettingsProps> {
  isReal: boolean;
  readonly addresses: { real: Addr[]; demo: Addr[] };
  auto_sort: boolean;
  editingMode = false;
  /** The open editor: "add", or the address that it changes. */
  editing: "add" | Addr | undefined;

  constructor(owner: NetSettingsProps) {
    super(owner);
    const { kernel } = owner.root;
    this.isReal = kernel.isReal;
    this.auto_sort = kernel.auto_sort_addresses;
    this.addresses = { real: kernel.srv_real.map(toAddr), demo: kernel.srv_demo.map(toAddr) };
  }

  override onProcess(event: AppEvent): boolean {
    if (event.code === ClOperType.eDisconnected) {
      this.edit(undefined);
      this.owner.onReconnect();
    }
    return false;
  }

  get list(): Addr[] {
    return this.isReal ? this.addresses.real : this.addresses.demo;
  }

  private set list(rows: Addr[]) {
    this.addresses[this.isReal ? "real" : "demo"] = rows;
    this.redraw();
  }

  /** The address that the app is logged in to. */
  isInUse({ host, port }: Addr): boolean {
    const { kernel } = this;
    return (
      kernel.isConnected() && kernel.isReal === this.isReal && kernel.host === host && kernel.port === port
    );
  }

  showList(isReal: boolean): void {
    this.isReal = isReal;
    this.redraw();
  }

  private commit(): Promise<void> {
    const engineRows = (rows: Addr[]) =>
      rows.map(({ host, port, active, system }) => new ConnAddr(host, port, active, system));
    const { real, demo } = this.addresses;
    return this.kernel.saveNetSettings(engineRows(demo), engineRows(real), this.auto_sort);
  }

  toggleSorting(): void {
    this.auto_sort = !this.auto_sort;
    this.redraw();
    void this.commit();
  }

  // Toggles, drags and new addresses are kept when the user leaves; all else at once.

  changeActive(id: number): void {
    this.list = this.list.map((row) => (row.id === id ? { ...row, active: !row.active } : row));
  }

  reorder(rows: Addr[]): void {
    this.list = rows;
  }

  onAddAddress(values: AddrValues): void {
    const id = Math.max(0, ...this.list.map((row) => row.id)) + 1;
    this.editing = undefined;
    this.list = [...this.list, { ...values, system: false, id }];
  }

  onEditAddress(values: AddrValues, id: number): void {
    this.editing = undefined;
    this.list = this.list.map((row) => (row.id === id ? { ...values, system: false, id } : row));
    void this.commit();
  }

  deleteAddress(id: number): void {
    this.editing = undefined;
    this.list = this.list.filter((row) => row.id !== id);
    void this.commit();
  }

  /** Asks first. */
  askReset(): void {
    confirmationBox(
      loadString("IDS_RESET_ADDRESS_LIST"),
      loadString("IDS_NO"),
      loadString("IDS_YES"),
      () => {},
      () => void this.reset(),
    );
  }

  /** The shown list becomes the broker's own again. */
  async reset(): Promise<void> {
    const { isReal } = this;
    const { kernel } = this;
    const resource = isReal ? "def_addr_list_real" : "def_addr_list_demo";
    const tag = kernel.getLocale(kernel.getLanguage()).languageTag;
    const text = await loadCompany(resource, tag).catch(() => undefined);
    if (text === undefined) return;
    this.addresses[isReal ? "real" : "demo"] = text
      .split("|")
      .map((item) => item.trim().split(":"))
      .filter((parts) => parts.length === 2)
      .map(([host, port], id) => ({ host, port: readInteger(port), active: true, system: true, id }));
    this.redraw();
    await this.commit();
  }

  edit(row: "add" | Addr | undefined): void {
    this.editing = row;
    this.redraw();
  }

  setEditingMode(on: boolean): void {
    this.editingMode = on;
    this.redraw();
    if (!on) void this.commit();
  }

  async leave(): Promise<void> {
    await this.commit();
    this.owner.cancel();
  }

  /** Always used: it closes the editor, or the form. */
  onBackPressed(): boolean {
    if (this.editing) this.edit(undefined);
    else void this.leave();
    return true;
  }
}

const toAddr = ({ host, port, active, system }: ConnAddr, id: number): Addr => ({
  host,
  port,
  active,
  system,
  id,
});
