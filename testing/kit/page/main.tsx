/*
 * Sets up the language, puts handles on `window` and then draws the gallery, with the hosts for
 * confirm dialogs and tooltips beside it. Through the handles a test can ask a question, unmount
 * the page, read the width reports and, once `Opening` has been drawn, show the opening overlay.
 */
import "../../../desktop/ui/kit/theme/theme.css";
import { initI18n } from "@orvanta/shared/i18n";
import { i18n } from "@orvanta/shared/i18n/page";
import { StrictMode, useCallback, useState } from "react";
import { createRoot } from "react-dom/client";
import { I18nextProvider } from "react-i18next";
import {
  ProjectOpeningOverlay,
  type ProjectOpeningState,
} from "../../../desktop/ui/frame/opening-overlay/index.ts";
import { DesktopConfirmDialogHost, TooltipHost } from "../../../desktop/ui/kit/overlays/index.ts";
import * as question from "../../../desktop/ui/kit/question/index.ts";
import { Gallery } from "./gallery.tsx";
import { widthReports } from "./panels.tsx";

initI18n({ storageKey: "orvanta.desktop.locale", systemLanguages: ["en"] });
const page = createRoot(document.getElementById("root")!);
// So that a test can ask as an action of the store does, and take the page away.
Object.assign(window, question, {
  closePage: () => page.unmount(),
  widthReports,
});

/**
 * Kept outside the component, so that it is the same function on every render.
 */
const keepFocus = () => null;

/** Shown and taken away with `showOpening`. */
function Opening() {
  // No state means no overlay, so cancelling sets it back to undefined. The setter itself goes on
  // `window` as `showOpening`.
  const [state, setState] = useState<ProjectOpeningState>();
  Object.assign(window, { showOpening: setState });
  const cancel = useCallback(() => setState(undefined), []);
  return (
    state && (
      <ProjectOpeningOverlay state={state} onCancel={cancel} resolveFocusAfterClose={keepFocus} />
    )
  );
}

page.render(
  <StrictMode>
    <I18nextProvider i18n={i18n}>
      <Gallery />
      <DesktopConfirmDialogHost />
      <TooltipHost />
      <Opening />
    </I18nextProvider>
  </StrictMode>,
);
