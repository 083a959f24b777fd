/*
 * Turns the dialog state held by the chart's dialogs into the overlay over the chart. With no
 * modal set nothing is rendered. A "too_many" modal becomes a small alert with one button, and the
 * other kinds share a full-size Modal whose content is picked by the screen tag. Closing runs
 * through the dialogs' cancel, so no open or closed state is kept here.
 */
import type { ReactNode } from "react";
import { MessageBox3 } from "#/app/kit/overlays/MessageBox";
import { Modal } from "#/app/kit/overlays/Modal";
import { GObjectListView } from "#/chart/dialogs/GObjectListView";
import { ObjectDialogView } from "#/chart/dialogs/ObjectDialogView";
import { AddIndicatorView } from "#/chart/indicatorDialogs/AddIndicatorView";
import { IndicatorsView } from "#/chart/indicatorDialogs/IndicatorsView";
import { IndicatorSettingsView } from "#/chart/indicatorDialogs/settings/IndicatorSettingsView";
import { loadString } from "#/core/strings";
import type { ChartDialogs, ChartModal } from "./ChartDialogs";

/** The list, dialog or message that lies over the chart. */
export function ModalScreen({ dialogs }: { dialogs: ChartDialogs }) {
  const { modal } = dialogs;
  if (!modal) return null;
  const back = () => dialogs.cancel();
  if (modal.screen === "too_many") {
    const message = loadString(modal.message);
    return (
      <Modal key="message" role="alertdialog" label={message} onBack={back}>
        <MessageBox3 message={message} confirm_button={loadString("IDS_OK")} cancel={back} />
      </Modal>
    );
  }
  // Both object screens share one label; the three indicator screens take the other.
  const isOfObjects = modal.screen === "gobject" || modal.screen === "gobjects";
  return (
    <Modal
      place="full"
      label={loadString(isOfObjects ? "IDS_CHART_GOBJECTS" : "IDS_CHART_INDICATORS")}
      onBack={back}
    >
      {draw(modal, dialogs)}
    </Modal>
  );
}

/**
 * The caller has already dealt with "too_many", so its type is excluded here. A screen added to
 * ChartModal without a case would return undefined and leave an empty Modal.
 */
function draw(modal: Exclude<ChartModal, { screen: "too_many" }>, dialogs: ChartDialogs): ReactNode {
  // Handed to the views detached from dialogs, so cancel must work without its receiver.
  const { cancel } = dialogs;
  switch (modal.screen) {
    case "gobjects":
      return <GObjectListView chartView={dialogs} cancel={cancel} />;
    case "gobject":
      return <ObjectDialogView gobject={modal.gobject} cancel={cancel} />;
    case "add_indicators":
      return <AddIndicatorView chartView={dialogs} cancel={cancel} />;
    case "edit_indicators":
      return <IndicatorsView chartView={dialogs} cancel={cancel} />;
    case "indicator":
      return (
        <IndicatorSettingsView
          chartView={dialogs}
          kind={modal.kind}
          indicator={modal.indicator}
          cancel={cancel}
        />
      );
  }
}
