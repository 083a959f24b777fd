/*
 * Draws the account page: the user's name in the tool bar, the head rows, the tabs and the rows of
 * the chosen tab. The screen object holds the chosen tab and computes both row lists for each
 * render, and a press on a tab goes to its `select`, which redraws.
 */
import { useBackKey } from "#/app/kit/backKeys";
import { PageTabs } from "#/app/kit/layout/PageTabs";
import { ToolBar } from "#/app/kit/layout/ToolBar";
import type { FormProps } from "#/app/kit/root";
import { useScreen } from "#/app/kit/Screen";
import { loadString } from "#/core/strings";
import { LabelValueRow } from "#/trading/lists/LabelValueRow";
import { AccountProperty, type Row, tabEnum } from "./AccountProperty";
import styles from "./AccountPropertyView.module.css";

const tabs = [
  [tabEnum.trade, "IDS_TRADE_SECTION"],
  [tabEnum.person, "IDS_PERSONAL_INFO_SECTION"],
  [tabEnum.contacts, "IDS_CONTACTS_SECTION"],
] as const;

export function AccountPropertyView(props: FormProps) {
  const screen = useScreen(AccountProperty, props);
  useBackKey(() => {
    props.cancel();
    return true;
  });
  return (
    <>
      <ToolBar title={props.root.kernel.login.user} onBack={props.cancel} />
      <div className={styles.page}>
        <Rows rows={screen.head} />
        <PageTabs
          label={loadString("IDS_ACCOUNT_PROPERTY")}
          pages={tabs.map(([tab, title]) => [tab, loadString(title)])}
          selected={screen.selectedIndex}
          onSelect={(tab) => screen.select(tab)}
        />
        <Rows rows={screen.rows} />
      </div>
    </>
  );
}

/**
 * The label id is also the React key, so it must not occur twice in one list. An empty value shows
 * as a dash, and `bdi` keeps its writing direction from disturbing the text around it.
 */
const Rows = ({ rows }: { rows: readonly Row[] }) => (
  <section className={styles.panel}>
    {rows.map(([label, value]) => (
      <LabelValueRow key={label} label={loadString(label)}>
        <bdi>{value || "-"}</bdi>
      </LabelValueRow>
    ))}
  </section>
);
