import { MessageBox } from "#/app/kit/overlays/MessageBox";
import { Modal } from "#/app/kit/overlays/Modal";
import { type MenuItem, PopupMenu } from "#/app/kit/overlays/PopupMenu";
import { loadString } from "#/core/strings";

/**
 * A page's menu. It acts on what it was opened for, whatever is selected, closed or deleted on the page meanwhile:
 * the row "Close position" must never close another one.
 */
export class PageMenu<Target> {
  visible = false;
  title = "";
  items: readonly MenuItem[] = [];
  /** The marked row of a choice, -1 for a plain list. */
  selected = -1;
  private target: Target | undefined;

  constructor(
    private readonly redraw: () => void,
    /** Runs a chosen command; may open the next menu. */
    private readonly run: (command: number, target: Target) => void,
  ) {}

  open(target: Target, items: readonly MenuItem[], title = "", selected = -1): void {
    Object.assign(this, { visible: true, target, items, title, selected });
    this.redraw();
  }

  close(): void {
    this.visible = false;
    this.target = undefined;
    this.redraw();
  }

  /** Closes the menu when what it was opened for no longer exists. */
  closeIf(gone: (target: Target) => boolean): void {
    if (this.visible && gone(this.target as Target)) this.close();
  }

  readonly onCommand = (command: number): void => {
    if (!this.visible) return;
    const target = this.target as Target;
    this.close();
    if (command >= 0) this.run(command, target);
  };
}

/** A page's question. The answer belongs to what was asked: `yes` holds the ids itself. */
export class PageQuestion {
  message = "";
  private yes: (() => void) | undefined;

  constructor(private readonly redraw: () => void) {}

  get visible(): boolean {
    return this.yes !== undefined;
  }

  ask(message: string, yes: () => void): void {
    this.message = message;
    this.yes = yes;
    this.redraw();
  }

  readonly close = (): void => {
    this.yes = undefined;
    this.redraw();
  };

  readonly answerYes = (): void => {
    const { yes } = this;
    this.close();
    yes?.();
  };
}

export function PageLayers<Target>({ menu, question }: { menu: PageMenu<Target>; question?: PageQuestion }) {
  return (
    <>
      <PopupMenu
        visible={menu.visible}
        title={menu.title}
        items={menu.items}
        selected={menu.selected}
        onCommand={menu.onCommand}
      />
      {question?.visible && (
        <Modal role="alertdialog" label={question.message} onBack={question.close}>
          <MessageBox
            message={question.message}
            positive_button={loadString("IDS_YES")}
            negative_button={loadString("IDS_NO")}
            commit={question.answerYes}
            cancel={question.close}
          />
        </Modal>
      )}
    </>
  );
}
