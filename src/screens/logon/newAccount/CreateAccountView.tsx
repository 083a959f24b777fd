/*
 * Keeps which of the two account forms is on view and swaps them through the callbacks it hands
 * down. The isReal prop only picks the form to start with, since useState reads its argument on
 * the first render alone.
 */
import { useState } from "react";
import { useBackKey } from "#/app/kit/backKeys";
import type { CreateAccountProps } from "#/app/kit/root";
import { NewDemoAccountView } from "./NewDemoAccountView";
import { NewRealAccountView } from "./NewRealAccountView";

/** Opens an account: a demo one here, a real one on the broker's site. */
export function CreateAccountView({ root, isReal: openOnReal, cancel }: CreateAccountProps) {
  const [isReal, setReal] = useState(openOnReal);
  useBackKey(() => {
    cancel();
    return true;
  });
  return isReal ? (
    <NewRealAccountView
      showDemo={() => setReal(false)}
      openPrivateArea={() => root.registerReal()}
      cancel={cancel}
    />
  ) : (
    <NewDemoAccountView root={root} showReal={() => setReal(true)} cancel={cancel} />
  );
}
