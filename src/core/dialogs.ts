import { platform } from "#/platform";
import { loadString } from "./strings";

interface Posted {
  readonly modalKey: string;
  /** Any later dialog replaces this one. */
  readonly skipQueue: boolean;
}

/** A message with one button. */
interface MessageDialog extends Posted {
  readonly kind: "message";
  readonly title: string;
  readonly text: string;
  readonly button: string;
  close(): void;
}

export interface QuestionDialog extends Posted {
  readonly kind: "question";
  readonly text: string;
  readonly no: string;
  readonly yes: string;
  answerNo(): void;
  answerYes(): void;
}

/** The messages that the broker sent. */
export interface ServerMessagesDialog extends Posted {
  readonly kind: "serverMessages";
  readonly title: string;
  readonly messages: readonly ServerMessage[];
  readonly button: string;
  close(): void;
}

export interface ServerMessage {
  readonly id: string;
  readonly body: string;
}

export type Dialog = MessageDialog | QuestionDialog | ServerMessagesDialog;

let open: readonly Dialog[] = [];
const listeners = new Set<() => void>();

function setOpen(dialogs: readonly Dialog[]): void {
  open = dialogs;
  for (const listener of listeners) listener();
}

/** The open dialogs, the top one last. The list is a new one after every change. */
export const openDialogs = (): readonly Dialog[] => open;

/** Whoever draws the dialogs listens here. Returns the unsubscribe function. */
export function onDialogs(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

export function showGlobalModal(dialog: Dialog): void {
  setOpen([...open.filter((one) => !one.skipQueue), dialog]);
}

export function hideGlobalModal(modalKey: string): void {
  setOpen(open.filter((one) => one.modalKey !== modalKey));
}

/** The back key: the top dialog goes, and a question stays unanswered. */
export function dismissTopDialog(): void {
  const top = open.at(-1);
  if (top?.kind === "message") top.close();
  else setOpen(open.slice(0, -1));
}

export const messageBox = (text: string, onRead?: () => void): void =>
  messageBoxWithTitle(loadString("IDS_ERROR"), text, onRead);

export function messageBoxWithTitle(title: string, text: string, onRead = () => {}): void {
  const modalKey = "error-modal";
  showGlobalModal({
    kind: "message",
    modalKey,
    skipQueue: true,
    title,
    text,
    button: loadString("IDS_OK"),
    close() {
      hideGlobalModal(modalKey);
      onRead();
    },
  });
}

/** Gives the function that withdraws the question. */
export function confirmationBox(
  text: string,
  no: string,
  yes: string,
  onNo: () => void,
  onYes: () => void,
): () => void {
  const modalKey = "no-yes-modal";
  const answer = (callback: () => void) => () => {
    hideGlobalModal(modalKey);
    callback();
  };
  showGlobalModal({
    kind: "question",
    modalKey,
    skipQueue: true,
    text,
    no,
    yes,
    answerNo: answer(onNo),
    answerYes: answer(onYes),
  });
  return () => hideGlobalModal(modalKey);
}

/** The open list shows these from now on. It neither closes nor moves under a finger. */
export function renewMessages(list: ServerMessagesDialog, messages: readonly ServerMessage[]): void {
  setOpen(open.map((dialog) => (dialog === list ? { ...list, messages } : dialog)));
}

/** Rejects, and shows nothing, when the broker's name cannot be read. */
export async function systemMessage(messages: readonly ServerMessage[]): Promise<void> {
  const modalKey = "system-modal";
  showGlobalModal({
    kind: "serverMessages",
    modalKey,
    skipQueue: false,
    title: `${await platform.resources.get("company_name", "en")} message(s)`,
    messages,
    button: loadString("IDS_CLOSE_BTN"),
    close: () => hideGlobalModal(modalKey),
  });
}
