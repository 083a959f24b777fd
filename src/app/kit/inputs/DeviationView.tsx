/*
 * Lets the user choose between no price deviation, a limit in pips and any deviation, and reports
 * the choice to the owner as a single number. `DeviationScreen` holds a draft made from the
 * owner's number, and `DeviationView` draws it and sends taps and typing back to it. The draft
 * reaches the owner only through `ok`; cancelling leaves the owner's number as it was.
 */
import { Button, ButtonRow } from "#/app/kit/Button";
import box from "#/app/kit/overlays/MessageBox.module.css";
import { Screen, useScreen } from "#/app/kit/Screen";
import { changeInt, isPipsValid } from "#/core/checks";
import { _LONG_NULL_ } from "#/core/nulls";
import { loadString } from "#/core/strings";
import styles from "./DeviationView.module.css";
import { SteppedField } from "./NumberFields";
import { RadioButton, RadioGroup } from "./RadioButton";

/**
 * Offered in the field when the owner's number is no limit itself: 0, or the null marker.
 */
const USUAL_DEVIATION = 5;

export interface DeviationProps {
  /** In pips; 0 for none, the null marker and above for any. */
  deviation: number;
  setDeviation: (deviation: number) => void;
  cancel: () => void;
}

type Choice = "none" | "atMost" | "any";

export class DeviationScreen extends Screen<DeviationProps> {
  choice: Choice;
  /** Of the middle choice, as its field takes and gives them. */
  pips: string;

  /**
   * The choice is derived here once and then belongs to the user. A deviation of 7 gives "atMost"
   * with "7"; 0 gives "none" with "5" waiting in the field.
   */
  constructor(owner: DeviationProps) {
    super(owner);
    const { deviation } = owner;
    this.choice = deviation === 0 ? "none" : deviation === _LONG_NULL_ ? "any" : "atMost";
    this.pips = this.startingPips();
  }

  private startingPips(): string {
    const { deviation } = this.owner;
    return String(deviation > 0 && deviation !== _LONG_NULL_ ? deviation : USUAL_DEVIATION);
  }

  choose(choice: Choice): void {
    // Coming from another choice, the field starts over: with an owner's 7, a typed "12" is gone
    // after a visit to "none". Tapping the middle choice again while it is selected keeps the
    // text.
    if (choice === "atMost" && this.choice !== "atMost") this.pips = this.startingPips();
    this.choice = choice;
    this.redraw();
  }

  /**
   * Stored unchecked, so it may be empty or no number until `ok` looks at it.
   */
  type(pips: string): void {
    this.pips = pips;
    this.redraw();
  }

  step(change: 1 | -1): void {
    // Never below 1, as 0 would mean no deviation, which has its own choice.
    this.type(String(Math.max(changeInt(this.pips, change), 1)));
  }

  ok(): void {
    const { setDeviation } = this.owner;
    // The outer choices skip the check, so bad text left in `pips` cannot block them. When the
    // check fails, the owner is not called and the dialog stays.
    if (this.choice === "none") setDeviation(0);
    else if (this.choice === "any") setDeviation(_LONG_NULL_);
    else if (isPipsValid(this.pips, loadString("IDS_DEVIATION_PIPS"))) setDeviation(Number(this.pips));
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
        <SteppedField
          className={styles.pips}
          label={atMost}
          value={closed ? "" : screen.pips}
          disabled={closed}
          onChange={(pips) => screen.type(pips)}
          onStep={(direction) => screen.step(direction)}
        />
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
