import { useEffect, useRef, useState } from "react";
import { Button, ButtonRow } from "#/app/kit/Button";
import { CheckButtonNoWidth } from "#/app/kit/inputs/CheckButton";
import { Icon } from "#/app/kit/look/Icon";
import type { LoginSettings } from "#/connection/settings/settings";
import { loadString } from "#/core/strings";
import styles from "./OperResultView.module.css";
import { ScrollingText } from "./ScrollingText";

/** Kinds of results; the user can switch the successes of each off. */
export enum MessageType {
  none = 0,
  deal = 1,
  order = 2,
  balance = 4,
}

const switches = {
  [MessageType.none]: undefined,
  [MessageType.deal]: "show_deal_res",
  [MessageType.order]: "show_order_res",
  [MessageType.balance]: "show_balance_res",
} as const;

export interface OperResultProps {
  message: string;
  isError: boolean;
  showMessageType: MessageType;
  /** Where the user's choice to see no more of a kind goes. */
  settings: Pick<LoginSettings, "show_deal_res" | "show_order_res" | "show_balance_res">;
  cancel: () => void;
}

/** What came of a request, as the content of a `Modal`. More results may join while it is open. */
export function OperResultView(props: OperResultProps) {
  const { message, isError, showMessageType, settings, cancel } = props;
  const text = useRef<HTMLParagraphElement>(null);
  const [dontShow, setDontShow] = useState(false);
  const firstType = useRef(showMessageType);
  // With results of several kinds the box would not say which of them it switches off.
  const mixed = useRef(false);
  mixed.current ||= showMessageType !== firstType.current;
  const failed = useRef(false);
  failed.current ||= isError;
  const setting = isError ? undefined : switches[showMessageType];

  // biome-ignore lint/correctness/useExhaustiveDependencies: the newest result stands last
  useEffect(() => {
    // It lays out the page: results that come together wait for one frame.
    const frame = requestAnimationFrame(() =>
      text.current?.scrollTo({ top: text.current.scrollHeight, behavior: "smooth" }),
    );
    return () => cancelAnimationFrame(frame);
  }, [message]);

  const close = () => {
    if (setting && !mixed.current) settings[setting] = !dontShow;
    cancel();
  };

  return (
    <>
      <div className={styles.result} data-error={failed.current || undefined}>
        <Icon name={failed.current ? "info" : "approve"} size={28} className={styles.mark} />
        <ScrollingText ref={text} className={styles.text} role="log">
          {message.split(/(?=\n\n)/).map((result, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: results only join at the end
            <span key={index}>{result}</span>
          ))}
        </ScrollingText>
        {setting && (
          <CheckButtonNoWidth
            label={loadString("IDS_DONT_SHOW_MESSAGE_FIELD")}
            checked={dontShow && !mixed.current}
            disabled={mixed.current}
            onPress={() => setDontShow(!dontShow)}
          />
        )}
      </div>
      <ButtonRow>
        <Button onPress={close}>{loadString("IDS_CLOSE_BTN")}</Button>
      </ButtonRow>
    </>
  );
}
