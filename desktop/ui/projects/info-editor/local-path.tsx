/*
 * Shows the folder of a project and a button that opens it through the desktop bridge. The path is
 * only for reading: the folder is opened by the project's id.
 */
import { translateOrvantaError } from "@orvanta/shared/i18n";
import { FolderOpen } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Button, Field } from "../../kit/controls/index.ts";
import styles from "./project-info-editor.module.css";
import { StaticInfoText } from "./static-info-text.tsx";

/** Where the project lies, and the way there. */
export function LocalPath({ projectId, folderPath }: { projectId: string; folderPath: string }) {
  const { t } = useTranslation("desktop");
  const [isOpening, setIsOpening] = useState(false);
  const [error, setError] = useState("");

  // An old error is cleared before each try. A failure ends up as the issue of the field, and the
  // button is freed either way.
  async function open(): Promise<void> {
    setIsOpening(true);
    setError("");
    try {
      await window.orvantaDesktop.openLocalProjectFolder(projectId);
    } catch (failure) {
      setError(translateOrvantaError(failure));
    } finally {
      setIsOpening(false);
    }
  }

  return (
    <Field label={t("localPath")} issue={error} isGroup>
      <div className={styles.line}>
        <StaticInfoText value={folderPath} mono multiline />
        <Button size="sm" aria-label={t("openLocalPath")} isBusy={isOpening} onClick={open}>
          {!isOpening && <FolderOpen />}
          {t(isOpening ? "opening" : "open")}
        </Button>
      </div>
    </Field>
  );
}
