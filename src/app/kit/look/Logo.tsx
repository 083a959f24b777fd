/** The mark, a ring whose tail is a rising price, and the name beside it. */
export function Logo(props: { height?: number; className?: string }) {
  // The width follows from the height by the ratio of the viewBox, 150 to 36, so the drawing is
  // never stretched: a height of 72 gives a width of 300. Only an absent height falls back to 36;
  // a 0 stays 0 and draws nothing.
  const height = props.height ?? 36;
  return (
    <svg
      className={props.className}
      viewBox="0 0 150 36"
      width={(height * 150) / 36}
      height={height}
      role="img"
      aria-label="Quilo"
      fill="none"
      strokeWidth="4.5"
      strokeLinecap="round"
      strokeLinejoin="round"
    >
      <path stroke="var(--activeButton)" d="M11 22l5-5 4 4 11-12M24.5 9H31v6.5" />
      <path stroke="currentColor" d="M25 5.3A14.5 14.5 0 1 0 31.7 21" />
      <g stroke="currentColor" strokeWidth="4">
        <path d="M66 17.5a9.5 9.5 0 1 1-19 0 9.5 9.5 0 0 1 19 0zM60 23l6.5 6.5" />
        <path d="M75 14v7.5a6 6 0 0 0 12 0V14v14M97 14v14M107 7v21M131.5 21a7 7 0 1 1-14 0 7 7 0 0 1 14 0z" />
      </g>
      <path stroke="var(--activeButton)" strokeWidth="4.5" d="M97 7.5v.01" />
    </svg>
  );
}
