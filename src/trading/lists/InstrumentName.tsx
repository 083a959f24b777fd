import { Fragment } from "react";

/** Up to a mark, or to where a capital begins the next word. Looking back instead is an error in older browsers. */
const PIECES = /.*?(?:[._/-]|[a-z](?=[A-Z])|.$)/gs;

/** It reads in its own direction in every language. A long one breaks between its parts rather than in a word. */
export function InstrumentName({ name }: { name: string }) {
  return (
    <bdi>
      {name.match(PIECES)?.map((piece, i) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the pieces of a name never move
        <Fragment key={i}>
          {i > 0 && <wbr />}
          {piece}
        </Fragment>
      ))}
    </bdi>
  );
}
