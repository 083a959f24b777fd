import Wheel from "@uiw/react-color-wheel";
import { type KeyboardEvent, useEffect, useRef, useState, useSyncExternalStore } from "react";
import { ToolBar } from "#/app/kit/layout/ToolBar";
import { Modal, ModalLayer } from "#/app/kit/overlays/Modal";
import { loadString } from "#/core/strings";
import { platform } from "#/platform";
import styles from "./ColorView.module.css";

/** A place on the wheel: the hue in degrees, the saturation in percent. */
interface Place {
  readonly h: number;
  readonly s: number;
}

function colorAt({ h, s }: Place): string {
  const channel = (shift: number) => {
    const sector = (shift + h / 60) % 6;
    return Math.round(255 * (1 - (s / 100) * Math.max(Math.min(sector, 4 - sector, 1), 0)));
  };
  return `rgb(${channel(5)},${channel(3)},${channel(1)})`;
}

/** In the middle every hue is white, so a turn from there goes to the rim. */
const turned = ({ h, s }: Place, degrees: number): Place => ({ h: (h + degrees + 360) % 360, s: s || 100 });

const KEYS: Record<string, (from: Place) => Place> = {
  ArrowRight: (from) => turned(from, 10),
  ArrowLeft: (from) => turned(from, -10),
  ArrowUp: ({ h, s }) => ({ h, s: Math.min(s + 10, 100) }),
  ArrowDown: ({ h, s }) => ({ h, s: Math.max(s - 10, 0) }),
};

const onResize = (handler: () => void) => platform.window.onChange(handler);
const diameter = () => Math.min(platform.window.width - 48, platform.window.height - 100, 440);

/** The colour wheel. The choice is made where the finger lifts, or by the arrow keys and Enter. */
export function ColorView(props: { commit: (color: string) => void; cancel: () => void }) {
  const [place, setPlace] = useState<Place>({ h: 0, s: 0 });
  // The finger can lift before its last move is drawn.
  const underFinger = useRef<Place>(undefined);
  const body = useRef<HTMLDivElement>(null);
  const size = useSyncExternalStore(onResize, diameter);
  const title = loadString("IDS_SELECT_COLOR");
  const color = colorAt(place);

  // The wheel takes a `ref` but never sets it.
  useEffect(() => body.current?.querySelector<HTMLElement>("[role=slider]")?.focus(), []);

  const onKeyDown = (event: KeyboardEvent) => {
    const move = KEYS[event.key];
    if (move) setPlace(move);
    else if (event.key !== "Enter" && event.key !== " ") return;
    else if (!event.repeat) props.commit(color);
    event.preventDefault();
  };

  return (
    <Modal label={title} layer={ModalLayer.menu} place="full" onBack={props.cancel}>
      <ToolBar title={title} onBack={props.cancel} />
      <div ref={body} className={styles.body}>
        <Wheel
          className={styles.wheel}
          role="slider"
          aria-label={title}
          aria-valuemin={0}
          aria-valuemax={360}
          aria-valuenow={place.h}
          aria-valuetext={color}
          width={size}
          height={size}
          color={{ ...place, v: 100, a: 1 }}
          onChange={({ hsva }) => {
            underFinger.current = hsva;
            setPlace(hsva);
          }}
          onPointerDown={(event) => event.currentTarget.setPointerCapture(event.pointerId)}
          onPointerUp={() => underFinger.current && props.commit(colorAt(underFinger.current))}
          onKeyDown={onKeyDown}
        />
        <div className={styles.sample} style={{ background: color }} />
      </div>
    </Modal>
  );
}
