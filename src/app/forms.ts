/** The full-page form. Without one the main page shows. */
export enum formType {
  nothing = 0,
  logon = 1,
  register = 2,
  createAccount = 3,
  confirmAccount = 4,
  currencies = 5,
  account = 6,
  accHistory = 8,
  ordHistory = 9,
  net_settings = 10,
  trade_settings = 11,
  misc_settings = 12,
  chart_settings = 13,
  long_operation = 14,
  createDemoAccount = 15,
  real_account = 16,
}

/** The dialog above the page. */
export enum formExType {
  nothing = 0,
  make_deal = 2,
  set_order = 3,
  pos_orders = 4,
  close_position = 5,
  unlock_positions = 6,
  about = 7,
  edit_order = 9,
  web_browser = 14,
}

/** The overlay with the results of requests. */
export enum formTopType {
  nothing = 0,
  oper_result = 1,
  oper_error = 2,
}

/** Where the user chooses an instrument: of the order dialog while that is open, else of the chart. */
export enum currencyChoice {
  nothing = 0,
  /** The list of instruments with quotes. */
  subscribed = 1,
  /** The browser of all instruments. */
  all = 2,
}

export enum AppPage {
  main = 0,
  welcome = 1,
  forms = 2,
}

export function pageOf(form: formType): AppPage {
  switch (form) {
    case formType.nothing:
      return AppPage.main;
    case formType.logon:
    case formType.register:
    case formType.real_account:
      return AppPage.welcome;
    default:
      return AppPage.forms;
  }
}
