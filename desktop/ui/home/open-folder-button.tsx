/*
 * Imports a folder of this machine on a click, and is disabled as long as the store is loading.
 */
import { FolderInput } from "lucide-react";
import { useTranslation } from "react-i18next";
import { Button, type ButtonProps } from "../kit/controls/index.ts";
import { importLocalFolder, useDesktopStore } from "../store/index.ts";

export function OpenFolderButton(props: ButtonProps) {
  const { t } = useTranslation("desktop");
  const isLoading = useDesktopStore((state) => state.loading);
  // Spread first, so a caller can't override `disabled` or `onClick`.
  return (
    <Button {...props} disabled={isLoading} onClick={() => void importLocalFolder()}>
      <FolderInput />
      {t("openFolder")}
    </Button>
  );
}
