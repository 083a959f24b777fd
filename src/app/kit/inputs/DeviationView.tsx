import { Button, ButtonRow } from "#/app/kit/Button";
import box from "#/app/kit/overlays/MessageBox.module.css";
import { Screen, useScreen } from "#/app/kit/Screen";
import { isStringEditValid } from "#/core/checks";
import { _LONG_NULL_ } from "#/core/nulls";
import { loadString } from "#/core/strings";
import styles from "./DeviationView.module.css";
import fields from "./NumberFields.module.css";
import { RadioButton, RadioGroup } from "./RadioButton";
import { Spinner } from "./Spinner";

const USUAL_DEVIATION = 5;
/** One more means any deviation, and what is larger would arrive as a small number. */
const LARGEST_DEVIATION = _LONG_NULL_ - 1;

export interface DeviationProps {
  /** In pips; 0 for none, the null marker for any. */
  deviation: number;
  setDeviation: (deviation: number) => void;
  cancel: () => void;
}

type Choice = "none" | "atMost" | "any";

export class DeviationScreen extends Screen<DeviationProps> {
  choice: Choice;
  /** Pips of the middle choice; undefined while its field is empty. */
  pips: number | undefined;

  constructor(owner: DeviationProps) {
    super(owner);
    const { deviation } = owner;
    this.choice = deviation === 0 ? "none" : deviation === _LONG_NULL_ ? "any" : "atMost";
    this.pips = this.startingPips();
  }

  private startingPips(): number {
    const { deviation } = this.owner;
    return deviation > 0 && deviation !== _LONG_NULL_ ? deviation : USUAL_DEVIATION;
  }

  choose(choice: Choice): void {
    if (choice === "atMost" && this.choice !== "atMost") this.pips = this.startingPips();
    this.choice = choice;
    this.redraw();
  }

  type(text: string): void {
    const digits = text.replace(/\D/g, "");
    this.setPips(digits === "" ? undefined : Number(digits));
  }

  step(change: 1 | -1): void {
    this.setPips((this.pips ?? 0) + change);
  }

  private setPips(pips: number | undefined): void {
    this.pips = pips === undefined ? undefined : Math.min(Math.max(pips, 1), LARGEST_DEVIATION);
    this.redraw();
  }

  ok(): void {
    const { setDeviation } = this.owner;
    if (this.choice === "none") setDeviation(0);
    else if (this.choice === "any") setDeviation(_LONG_NULL_);
    else if (isStringEditValid(this.shownPips, "IDS_DEVIATION_PIPS")) setDeviation(this.pips as number);
  }

  get shownPips(): string {
    return this.choice === "atMost" && this.pips !== undefined ? String(this.pips) : "";
  }
}

/** How far the price may move between the tap and the deal. Content of the owner's `Modal`; the owner closes it. */
export function DeviationView(props: DeviationProps) {
  const screen = useScreen(DeviationScreen, props);
  const title = loadString("IDS_PRICE_DEVIATION");
  const atMost = loadString("IDS_USE_DEVIATION");
  const closed = screen.choice !== "atMost";
  return (
    <div className={box.box}>
      <h2 className={box.title}>{title}</h2>
      <RadioGroup label={title} className={styles.choices}>
        <RadioButton
          label={loadString("IDS_NO_DEVIATION")}
          selected={screen.choice === "none"}
          onPress={() => screen.choose("none")}
        />
        <RadioButton label={atMost} selected={!closed} onPress={() => screen.choose("atMost")} />
        <div className={`${fields.field} ${styles.pips}`} data-disabled={closed || undefined}>
          <Spinner label={atMost} disabled={closed} onChange={() => screen.step(-1)} />
          <input
            className={fields.input}
            value={screen.shownPips}
            aria-label={atMost}
            disabled={closed}
            inputMode="numeric"
            maxLength={14}
            autoComplete="off"
            onChange={(event) => screen.type(event.target.value)}
          />
          <Spinner increase label={atMost} disabled={closed} onChange={() => screen.step(1)} />
        </div>
        <RadioButton
          label={loadString("IDS_ANY_DEVIATION")}
          selected={screen.choice === "any"}
          onPress={() => screen.choose("any")}
        />
      </RadioGroup>
      <ButtonRow>
        <Button onPress={props.cancel}>{loadString("IDS_CANCEL")}</Button>
        <Button kind="main" onPress={() => screen.ok()}>
          {loadString("IDS_OK")}
        </Button>
      </ButtonRow>
    </div>
  );
}
