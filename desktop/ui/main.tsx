/*
 * Starts the page: it looks up the root element, starts the preferences and the desktop, and then
 * renders the app within its providers. A page without that element stops here with an error,
 * before anything else is started.
 */
import "./kit/theme/theme.css";
import { i18n } from "@orvanta/shared/i18n/page";
import { StrictMode } from "react";
import { createRoot } from "react-dom/client";
import { I18nextProvider } from "react-i18next";
import { App } from "./frame/app.tsx";
import { PageBoundary } from "./frame/page-boundary.tsx";
import { startPreferences } from "./frame/preferences/index.ts";
import { RunNews } from "./frame/run-news.tsx";
import { startDesktop } from "./frame/start/index.ts";
import { DialogNews } from "./kit/overlays/index.ts";

const root = document.getElementById("root");
if (!root) throw new Error("Root element not found");

startPreferences();
// Not awaited, so the first render does not wait for it to finish.
void startDesktop();
createRoot(root).render(
  <StrictMode>
    <I18nextProvider i18n={i18n}>
      <PageBoundary>
        <DialogNews value={<RunNews />}>
          <App />
        </DialogNews>
      </PageBoundary>
    </I18nextProvider>
  </StrictMode>,
);
