import type { ClOperType } from "#/core/enums";
import type { OperId } from "#/core/ids";
import { getSettingList, setSettingValue } from "#/core/settings";
import type { Engine } from "../Engine";
import { REG_UNANSWERED } from "../settings/names";
import { getLoginPreferences } from "../settings/settings";

/** The note that outlasts the app: a phone may end it at any moment, and the server carries out what it was asked. */
export class UnansweredNote {
  /** Of the login that was let in last. */
  section = "";
  /** The types of its requests that wait, as they are stored. */
  types = "";
}

/** Keeps the note as the registry is, but for what was lost: that stays until the user has read it. */
export function noteUnanswered(engine: Engine): void {
  const { note, registry } = engine;
  if (registry.unread) return;
  const types = registry.waiting().join("|");
  if (types === note.types) return;
  note.types = types;
  void setSettingValue(note.section, REG_UNANSWERED, types);
}

/** What waited when the app last ended is lost, as when the line ends. */
export async function recallUnanswered(engine: Engine): Promise<void> {
  const section = getLoginPreferences(engine);
  if (section === engine.note.section) return;
  const types = await engine.whileCurrent(getSettingList(section, REG_UNANSWERED, ""));
  engine.note = { section, types: types.join("|") };
  engine.registry.unread = false;
  for (const type of types) engine.registry.lose(Number(type) as ClOperType);
}

export function unansweredRead(engine: Engine, operId: OperId): void {
  engine.getRequest(operId, false).replied = true;
  engine.registry.unread = false;
  noteUnanswered(engine);
}
