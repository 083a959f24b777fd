/*
 * Shows how far the closing of a list of positions has come and lays at most one layer over it: a
 * question, an error notice or a price offer. The state lives in the CloseAllPositions object from
 * useScreen; the form reads it on render and hands the user's choices back through its methods.
 * Layers picks the layer, and a modal state goes before an offer.
 */
import { useEffect, useRef } from "react";
import { Button } from "#/app/kit/Button";
import { MessageBox, MessageBox3 } from "#/app/kit/overlays/MessageBox";
import { Modal } from "#/app/kit/overlays/Modal";
import type { LongOperationProps } from "#/app/kit/root";
import { useScreen } from "#/app/kit/Screen";
import { loadString } from "#/core/strings";
import { BrokerPriceView } from "./BrokerPriceView";
import { CloseAllPositions, modalEnum } from "./CloseAllPositions";
import styles from "./CloseAllPositionsView.module.css";

export function CloseAllPositionsView(props: LongOperationProps) {
  const run = useScreen(CloseAllPositions, props);
  const { title, description, processed, count, logText, finished, paused } = run;
  const log = useRef<HTMLPreElement>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the newest lines stand last
  useEffect(() => {
    // Runs after the new text is in the DOM, so scrollHeight already counts the added lines.
    log.current?.scrollTo({ top: log.current.scrollHeight, behavior: "smooth" });
  }, [logText]);

  // A count of 0 would be no valid maximum for the bar, so it becomes 1; with 3 of 12 processed
  // the bar is a quarter full. While paused the button is disabled, unless the run has finished:
  // then it must stay usable to close the screen.
  return (
    <div className={styles.form}>
      <h1 className={styles.title}>{title}</h1>
      <p role="status">{description}</p>
      <progress className={styles.progress} aria-label={title} value={processed} max={count || 1} />
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the keys scroll it */}
      <pre ref={log} role="log" aria-label={title} tabIndex={0} className={styles.log}>
        {logText}
      </pre>
      <Button
        kind={finished ? "main" : "second"}
        disabled={paused && !finished}
        onPress={() => run.onCancel()}
      >
        {loadString(finished ? "IDS_CLOSE_BTN" : "IDS_BREAK")}
      </Button>
      <Layers run={run} />
    </div>
  );
}

function Layers({ run }: { run: CloseAllPositions }) {
  const { current: entry, offer } = run;
  if (run.modal === modalEnum.continue_proc) {
    const question = loadString("IDS_CLOSE_ALLPOSITIONS_CONTINUE");
    // Going back counts as "No": both end in run.stop, so the question cannot be left without an
    // answer.
    return (
      <Modal role="alertdialog" label={question} onBack={run.stop}>
        <MessageBox
          message={question}
          positive_button={loadString("IDS_YES")}
          negative_button={loadString("IDS_NO")}
          commit={run.goOn}
          cancel={run.stop}
        />
      </Modal>
    );
  }
  if (run.modal === modalEnum.network_error) {
    const notice = loadString("IDS_OPERATION_ABORTED_DUE_TO_NETWORK_ERROR");
    return (
      <Modal role="alertdialog" label={notice} onBack={run.closeNotice}>
        <MessageBox3 message={notice} confirm_button={loadString("IDS_OK")} cancel={run.closeNotice} />
      </Modal>
    );
  }
  // An entry with a "deletion" key gets no price layer. The test also narrows the type, so it must
  // stand before the reads of buy, vol and price below.
  if (!offer || !entry || "deletion" in entry) return null;
  // Closing is the opposite deal: an entry with buy true is offered as a sale, buy false.
  return (
    <BrokerPriceView
      root={run.owner.root}
      isClose
      currency={entry.currency}
      buy={!entry.buy}
      volume={entry.vol}
      idDeal={entry.order}
      reqPrice={entry.price}
      offer={offer}
      accept={run.offerAccepted}
      cancel={run.offerRefused}
      backCancels
    />
  );
}
