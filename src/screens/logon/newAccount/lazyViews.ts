import { lazyScreen } from "#/app/kit/lazyScreen";

// The welcome forms lead to these, but the first page does not wait for them and their long lists.
export const CreateAccountView = lazyScreen(
  async () => (await import("./CreateAccountView")).CreateAccountView,
);
export const AddExistAccountView = lazyScreen(
  async () => (await import("./AddExistAccountView")).AddExistAccountView,
);
