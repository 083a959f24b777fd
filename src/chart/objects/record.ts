/*
 * Turns a graph object into a flat record of strings and builds one again from a settings section.
 * Loading first creates an object of the stored kind with the page's current defaults, then lays
 * the stored values over it, so most missing fields keep a usable value. The age check comes once
 * the anchors are read and ends the load early.
 */
import { TObjType_type } from "#/chart/enums";
import { type StoredValues, storedColor, storedFloat, storedInt } from "#/chart/stored";
import { getSettingBool, getSettingValue } from "#/core/settings";
import type { CTTime } from "#/core/time";
import { IGraphObject } from "./IGraphObject";
import { objectKindOf } from "./kinds";
import { composeLevels, parseLevels } from "./levels";
import type { ObjectPage, ObjectPane } from "./providers";

/**
 * These names serve both as properties of the object and as stored keys, so renaming one cuts it
 * off from records already saved.
 */
const FLAGS = ["endless", "selected", "show_value"] as const;

/** What the object's section is to hold, the same keys for every kind; the page writes it. */
export function saveObject(object: IGraphObject): StoredValues {
  const stored: Record<string, string> = {
    type: String(object.type),
    id: object.id,
    frameTag: object.frameTag,
    color: object.color,
    text_color: object.text_color,
    style: String(object.style),
    width: String(object.width),
    levels: composeLevels(object.levels),
  };
  for (const flag of FLAGS) stored[flag] = object[flag] ? "1" : "0";
  // All four points are written, the unused ones with their empty values, which keeps the set of
  // keys the same.
  object.points.forEach(({ tm, value }, k) => {
    stored[`point${k}tm`] = String(tm.get());
    stored[`point${k}v`] = String(value);
  });
  return stored;
}

/** The object stored in that section; none where its kind is unknown or an anchor lies before the cut-off. */
export async function loadObject(
  section: string,
  page: ObjectPage,
  pane: ObjectPane,
  cutOff: CTTime,
): Promise<IGraphObject | undefined> {
  const kind = objectKindOf(await storedInt(section, "type", 0));
  if (!kind) return undefined;
  const object = new IGraphObject(kind, page, pane);

  for (const [k, empty] of object.points.entries()) {
    const time = await storedInt(section, `point${k}tm`, empty.tm.get());
    // Reads fall back to the empty point, and with() rejects a time that is no unsigned 32-bit
    // integer.
    object.points[k] = empty.with(time, await storedFloat(section, `point${k}v`, empty.value));
  }
  // A price level holds however long ago it was drawn.
  const ages = kind.type !== TObjType_type.eHorizontalLevel;
  // One old anchor is enough to drop the object; empty points are passed over.
  if (ages && object.points.some((point) => !point.isEmpty() && point.tm.isLess(cutOff))) return undefined;

  object.id = (await getSettingValue(section, "id", "")) || object.id;
  object.color = await storedColor(section, "color", object.color);
  object.text_color = await storedColor(section, "text_color", object.text_color);
  object.style = await storedInt(section, "style", object.style);
  object.width = await storedInt(section, "width", object.width);
  for (const flag of FLAGS) object[flag] = await getSettingBool(section, flag, object[flag]);
  // Missing levels mean none here, not those that the constructor took from the slot.
  object.levels = parseLevels(await getSettingValue(section, "levels", ""));
  return object;
}
