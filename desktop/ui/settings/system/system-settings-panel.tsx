import { BackgroundScheduling } from "./background-scheduling.tsx";
import { DesktopUpdatePanel } from "./desktop-update-panel.tsx";

/** What the application does by itself: it starts with the system, and finds newer versions. */
export function SystemSettingsPanel() {
  return (
    <>
      <BackgroundScheduling />
      <DesktopUpdatePanel />
    </>
  );
}
