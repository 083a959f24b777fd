/*
 * Serves the client's pages: login, opening an account, balance, transfers and a statement. Each
 * path is first cut into language and page; login and account opening are open to everybody, and
 * the money pages need a session. Login stores the session that later requests find by their
 * cookie. Transfers go to the office's ledger and end in a redirect home.
 */
import { randomUUID } from "node:crypto";
import { type Account, isPassword, newPassword } from "../accounts/accounts";
import { cents } from "../accounts/worth";
import { serverSeconds } from "../market/clock";
import { ASSETS } from "../market/instruments";
import type { Office } from "../office";
import resources from "../resources.json";
import {
  type Answer,
  type Asked,
  BREAK,
  escaped,
  field,
  form,
  links,
  notFound,
  page,
  redirect,
} from "./answers";
import { onePagePdf } from "./pdf";
import { OUTSIDE_LINKS } from "./sites";

const REAL_ACCOUNT = "/accounts/create-account/real";
/**
 * The most that one deposit may bring, in the account's own currency.
 */
const LARGEST_TRANSFER = 1_000_000;

/** A request, with its path cut into the language ("/en") and the rest. */
interface Visit extends Asked {
  readonly language: string;
}

/** The client's own pages on the broker's site. They are English under every language. */
export class PersonalArea {
  /**
   * From the random id in the cookie to its account. The sessions live in memory, as long as this
   * object does.
   */
  private readonly sessions = new Map<string, Account>();

  constructor(private readonly office: Office) {}

  answer(asked: Asked): Answer | typeof BREAK {
    // "/zh_CN/statement.pdf" gives "/zh_CN" and "/statement.pdf". "/login" has no language, since
    // "/lo" is not followed by a slash or the end, so it counts as "/en". A closing slash is
    // dropped, which makes the home page an empty path.
    const [, language = "/en", path] = /^(\/[a-z]{2}(?:_[A-Z]{2})?(?=\/|$))?(.*?)\/?$/.exec(asked.path) ?? [];
    const visit = { ...asked, language, path };
    // These paths are answered before the session is looked up, so they work without a login.
    if (path === "/login") return this.login(visit);
    if (path === REAL_ACCOUNT) return this.openAccount(visit);
    if (path === "/broken") return BREAK;

    // The name must begin the header or follow "; ", so a cookie whose name merely ends in
    // "session" is not taken for this one.
    const account = this.sessions.get(/(?:^|; )session=([^;]*)/.exec(asked.cookie)?.[1] ?? "");
    // Passes on the path without its language, which login puts in front again.
    if (!account) return redirect(`${language}/login?${new URLSearchParams({ next: path })}`);
    switch (path) {
      case "":
        return home(visit, account);
      case "/deposits":
        return this.transfer(visit, account, "Deposit", 1, LARGEST_TRANSFER);
      case "/withdrawal":
        return this.transfer(visit, account, "Withdrawal", -1, this.freeFunds(account));
      case "/statement.pdf":
        return statement(account);
      default:
        return notFound();
    }
  }

  private login({ language, query, form: posted }: Visit): Answer {
    const account = this.office.accounts.find(posted?.get("login") ?? "");
    if (account && isPassword(account.password, posted?.get("password") ?? "")) {
      const session = randomUUID();
      this.sessions.set(session, account);
      const next = query.get("next") ?? "";
      // Accepts one slash followed by word characters and dots, such as "/statement.pdf".
      // "//evil.example", which a browser would read as another host, fails the pattern and leads
      // home.
      return redirect(language + (/^\/[\w.]+$/.test(next) ? next : ""), {
        "set-cookie": `session=${session}; Path=/; Secure; HttpOnly; SameSite=Lax`,
      });
    }
    const fields =
      field("Trading login", "login", 'autocapitalize="none"') +
      field("Password", "password", 'type="password"');
    // On a plain visit posted is undefined, so there is no refusal and the status is 200.
    return page(
      "Log in",
      form(fields, "Log in", posted && "The login or the password is wrong.") +
        links({ [language + REAL_ACCOUNT]: "Open a real account" }),
      posted ? 403 : 200,
    );
  }

  private freeFunds(account: Account): number {
    const { figures } = this.office;
    // What equity leaves above the margin, but no more than the balance, so profit of open
    // positions cannot be withdrawn. Equity of 5,300 less a margin of 200 leaves 5,100, which a
    // balance of 5,000 cuts to 5,000.
    const free = figures.equity(account) - figures.heldValue(account) / account.leverage;
    return cents(Math.max(0, Math.min(account.balance, free)));
  }

  private transfer(visit: Visit, account: Account, title: string, sign: 1 | -1, most: number): Answer {
    const text = visit.form?.get("amount")?.trim() ?? "";
    // Tested as text, because Number would also take "1e3" or "-5". What does not fit becomes 0
    // and is refused below; the direction comes from sign alone.
    const amount = /^\d+(\.\d\d?)?$/.test(text) ? Number(text) : 0;
    if (amount > 0 && amount <= most) {
      this.office.ledger.transfer(account, sign * amount, title);
      // The redirect keeps a reload from moving the money twice, and "done" makes the home page
      // confirm it.
      return redirect(`${visit.language}?done`);
    }
    const refusal = visit.form && `The amount must be above 0 and at most ${money(account, most)}.`;
    return page(
      title,
      balanceOf(account) +
        form(field("Amount", "amount", 'inputmode="decimal" autocomplete="off"'), "Confirm", refusal) +
        links({ [visit.language]: "Home" }),
      refusal ? 422 : 200,
    );
  }

  private openAccount({ language, form: posted }: Visit): Answer {
    const [firstName, lastName, email] = ["first", "last", "email"].map((name) => posted?.get(name)?.trim());
    // Catches a plain visit, a missing field and one of blanks alone, which trimming has emptied.
    if (!firstName || !lastName || !email) {
      const fields =
        field("First name", "first") + field("Last name", "last") + field("E-mail", "email", 'type="email"');
      return page(
        "Open a real account",
        form(fields, "Open account", posted && "Please fill in every field.") +
          links({ [language]: "I have an account" }),
        posted ? 422 : 200,
      );
    }
    const { accounts } = this.office;
    const password = newPassword();
    // The form asks only for names and an e-mail, so the owner's other details stay empty.
    const unknown = { title: "", country: "", city: "", state: "", postIndex: "", address: "", phones: "" };
    const { login } = accounts.add(accounts.newLogin("real"), password, newPassword(), {
      real: true,
      type: 2,
      currency: ASSETS[0].id,
      leverage: 100,
      balance: 0,
      opened: serverSeconds(),
      owner: { ...unknown, firstName, lastName, email },
    });
    return page(
      "Your account is open",
      `<dl><dt>Login</dt><dd>${login}</dd><dt>Password</dt><dd>${password}</dd></dl>` +
        "<p>Write them down, and connect with them to the live server.</p>",
    );
  }
}

function money({ currency }: Account, amount: number): string {
  const code = ASSETS.find((asset) => asset.id === currency)?.code;
  // Always in English format, whatever the language in the path: 4250.5 in dollars reads "4,250.50
  // USD".
  return `${amount.toLocaleString("en", { minimumFractionDigits: 2 })} ${code}`;
}

const balanceOf = (account: Account): string =>
  `<dl><dt>Balance of ${escaped(account.login)}</dt><dd>${money(account, account.balance)}</dd></dl>`;

function home({ language, query }: Visit, account: Account): Answer {
  const done = query.has("done") ? '<p role="status">The money has been transferred.</p>' : "";
  const own = links({
    [`${language}/deposits`]: "Deposit",
    [`${language}/withdrawal`]: "Withdrawal",
    [`${language}/statement.pdf`]: "Statement (PDF)",
    [language + REAL_ACCOUNT]: "Open a real account",
    [`${language}/login`]: "Log in as somebody else",
    [`${language}/broken`]: "A broken page",
  });
  return page("Personal area", done + balanceOf(account) + own + links(OUTSIDE_LINKS));
}

function statement(account: Account): Answer {
  const lines = [
    resources.company_name,
    `Statement of account ${account.login}`,
    `Balance: ${money(account, account.balance)}`,
    `Open positions: ${account.positions.length}`,
  ];
  return {
    headers: { "content-type": "application/pdf", "content-disposition": "attachment" },
    body: onePagePdf(lines),
  };
}
