/*
 * Renders a button that flips the hidden flag of the diagnostic panel in the desktop store. The
 * view is kept apart from that flag, so the title and icon can change while the same view stays
 * chosen.
 */
import { PanelRightClose, PanelRightOpen } from "lucide-react";
import { useTranslation } from "react-i18next";
import { DesktopIconButton } from "../../kit/controls/index.ts";
import { formatDiagnosticViewLabel } from "../../model/runs/index.ts";
import { setWorkspaceDiagnosticHidden, useDesktopStore } from "../../store/index.ts";

/** Hides the drawer and brings it back. There is none before it was opened for the first time. */
export function DiagnosticToggle() {
  const { t } = useTranslation("desktop");
  const view = useDesktopStore((state) => state.workspaceDiagnostic);
  const isHidden = useDesktopStore((state) => state.workspaceLayout.diagnostics.hidden);
  // Without a chosen view there is nothing to name or to bring back, so no button appears.
  if (!view) return undefined;
  const label = formatDiagnosticViewLabel(view);
  return (
    <DesktopIconButton
      title={t(isHidden ? "showDiagnostic" : "hideDiagnostic", { label })}
      aria-pressed={!isHidden}
      onClick={() => setWorkspaceDiagnosticHidden(!isHidden)}
    >
      {isHidden ? <PanelRightOpen /> : <PanelRightClose />}
    </DesktopIconButton>
  );
}
