import "./kit/theme/theme.css";
import { initI18n } from "@orvanta/shared/i18n";
import { i18n } from "@orvanta/shared/i18n/page";
import { StrictMode } from "react";
import { createRoot } from "react-dom/client";
import { I18nextProvider } from "react-i18next";
import { App } from "./frame/app.tsx";
import { startDesktopStore } from "./store/index.ts";
import { applyTheme } from "./kit/theme/theme.ts";

applyTheme();
initI18n({
  storageKey: "orvanta.desktop.locale",
  systemLanguages: window.orvantaDesktop.systemLanguages,
});
void startDesktopStore();

createRoot(document.getElementById("root")!).render(
  <StrictMode>
    <I18nextProvider i18n={i18n}>
      <App />
    </I18nextProvider>
  </StrictMode>,
);
