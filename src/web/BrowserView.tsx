/*
 * Shows a Browser screen as a toolbar above the web pages. Requests, page states and downloads go
 * from the pages to the screen, whose host name and file address then decide the title and the
 * save button. Without a host name the title is a general text.
 */
import { IconButton } from "#/app/kit/Button";
import { ToolBar } from "#/app/kit/layout/ToolBar";
import { useScreen } from "#/app/kit/Screen";
import { loadString } from "#/core/strings";
import { Browser, type BrowserProps } from "./Browser";
import { Pages } from "./Pages";

export function BrowserView(props: BrowserProps) {
  const screen = useScreen(Browser, props);
  // Shared by the button and the page's own downloads.
  const save = (url: string) => void screen.onDownloadFile(url);
  return (
    <>
      <ToolBar title={screen.site || loadString("IDS_WEB_PAGE")} onBack={() => screen.onCancel()}>
        {screen.downloadUrl !== "" && (
          <IconButton
            icon="deposit"
            label={loadString("IDS_SAVE_FILE")}
            onPress={() => save(screen.downloadUrl)}
          />
        )}
      </ToolBar>
      <Pages
        name="browser"
        label={loadString("IDS_WEB_PAGE")}
        lkSettings={props.lkSettings}
        url={props.url}
        onFilter={(url) => screen.filterRequest(url)}
        onState={(state) => screen.onNavigationStateChange(state)}
        onDownload={save}
      />
    </>
  );
}
