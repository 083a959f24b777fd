import { IconButton } from "#/app/kit/Button";
import { useBackKey } from "#/app/kit/backKeys";
import { ToolBar } from "#/app/kit/layout/ToolBar";
import { loadString } from "#/core/strings";
import { AccountView } from "./AccountView";
import type { PersonalArea } from "./PersonalArea";

/** The personal area as a page of its own, for whoever has no account to log in with yet. */
export function LkRealAccount({ area, cancel }: { area: PersonalArea; cancel: () => void }) {
  useBackKey(() => {
    cancel();
    return true;
  });
  return (
    <>
      <ToolBar
        start={<IconButton icon="close" label={loadString("IDS_CLOSE_BTN")} onPress={cancel} />}
        title={loadString("IDS_PRIVATE_AREA")}
      />
      <AccountView area={area} takesBackKey={false} />
    </>
  );
}
