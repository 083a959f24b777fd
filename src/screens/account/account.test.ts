/*
 * Tests the account page's rows and its handling of events without rendering a view. Each test
 * gets a new desk and form, writes straight into the account record and reads the row lists back.
 */
import { beforeEach, expect, test } from "vitest";
import { ClOperType } from "#/core/enums";
import { _LONG_NULL_, _TVOLUME_NULL_ } from "#/core/nulls";
import type { TAccountInfo } from "#/protocol/model/accountInfo";
import { Desk } from "#/trading/testing";
import { AccountProperty, type Row, tabEnum } from "./AccountProperty";

let desk: Desk;
let form: AccountProperty;
beforeEach(() => {
  desk = new Desk();
  form = new AccountProperty(desk.props);
  form.shown();
});

/**
 * Raises no event and asks for no redraw; the next read of `head` or `rows` sees the change
 * because both are computed on access.
 */
const tell = (info: Partial<TAccountInfo>) => void Object.assign(desk.kernel.storage.accountInfo, info);
/**
 * Gives undefined for a missing row, which keeps it apart from a row whose value is empty.
 */
const value = (rows: readonly Row[], label: string) => rows.find(([key]) => key === label)?.[1];

test.each([
  [{ isDemo: true, account_type: 0 }, false, "Demo"],
  [{ isDemo: true, account_type: 2 }, false, "Demo / DEMO FLOATING"],
  [{ isDemo: false, account_type: 77 }, true, "Live"],
  // The server's word and the login's table may disagree.
  [{ isDemo: true, account_type: 5 }, true, "Demo / STANDARD FLOATING"],
])("the type of %o with a live login %s", (info, isReal, text) => {
  tell(info);
  Object.assign(desk.kernel, { isReal });
  expect(value(form.head, "IDS_TYPE_FIELD")).toBe(text);
});

test("names a known country, and shows as it is what is none; what is missing stays empty", () => {
  tell({ country: "IE", leverage: _LONG_NULL_, accountID: _LONG_NULL_, minDealVol: _TVOLUME_NULL_ });
  expect([value(form.head, "IDS_LEVERAGE"), value(form.head, "IDS_ACCOUNT_ID")]).toEqual(["1:", ""]);
  expect(value(form.rows, "IDS_MIN_DEAL_VOLUME")).toBe("");
  form.select(tabEnum.contacts);
  expect(value(form.rows, "IDS_COUNTRY")).toBe("Ireland");
  // The contacts tab is still selected, so the same row is read again with the new country.
  tell({ country: "Ruritania" });
  expect(value(form.rows, "IDS_COUNTRY")).toBe("Ruritania");
});

test("a lost line empties the margin figures, the next logon asks for the account again", () => {
  const { margin } = desk.kernel.storage;
  margin.balance = 100;
  desk.raise(ClOperType.eDisconnected);
  expect([margin.balance, desk.sent.length]).toEqual([_TVOLUME_NULL_, 0]);
  // False says that the event is left for others, although the form has acted on it by sending its
  // request.
  expect(desk.raise(ClOperType.eAuthorized)).toBe(false);
  expect(desk.sent).toHaveLength(1);
});
