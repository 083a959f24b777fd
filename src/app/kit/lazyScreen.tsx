import { type FunctionComponent, lazy, memo, useState } from "react";

interface Loadable<Props> {
  load: () => Promise<{ default: FunctionComponent<Props> }>;
  loaded?: FunctionComponent<Props>;
  Loading: FunctionComponent<Props>;
}

const loadables: Pick<Loadable<never>, "load">[] = [];

/** A screen that is loaded apart from the first page. */
export function lazyScreen<Props extends object>(load: () => Promise<FunctionComponent<Props>>) {
  const it = {
    async load() {
      it.loaded ??= memo(await load()) as unknown as FunctionComponent<Props>;
      return { default: it.loaded };
    },
  } as Loadable<Props>;
  it.Loading = lazy(it.load) as unknown as FunctionComponent<Props>;
  loadables.push(it);
  return (props: Props) => <Loaded screen={it} props={props} />;
}

/** Draws a screen that is there at once; a lazy one would show a moment of waiting all the same. */
function Loaded<Props extends object>({ screen, props }: { screen: Loadable<Props>; props: Props }) {
  const [Drawn] = useState(() => screen.loaded ?? screen.Loading);
  return <Drawn {...props} />;
}

/** Fetches them all, so that none keeps the user waiting later; one by one, to leave a slow line to the trading. */
export async function loadScreens(): Promise<void> {
  for (const { load } of loadables) await load().catch(() => {});
}
