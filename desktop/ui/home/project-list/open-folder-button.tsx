/*
 * Imports a folder on a click and keeps its own state of being busy, apart from the store's.
 */
import { FolderOpen } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { importLocalFolder } from "../../store/index.ts";
import { Button } from "../../kit/widgets/index.ts";

export function OpenFolderButton({ variant }: { variant?: "primary" }) {
  const { t } = useTranslation("desktop");
  const [isOpening, setIsOpening] = useState(false);

  // Set before the import starts, so that the disabled button takes no second click meanwhile.
  async function open(): Promise<void> {
    setIsOpening(true);
    await importLocalFolder();
    setIsOpening(false);
  }

  return (
    <Button variant={variant} disabled={isOpening} onClick={() => void open()}>
      <FolderOpen aria-hidden />
      {t("openFolder")}
    </Button>
  );
}
