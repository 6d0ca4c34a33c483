/*
 * Offers the document navigation in a picker on the sheet's header, labelled with the title of
 * what is shown. The picker hands its content a close function, which is tied here to the choice
 * of a document.
 */
import { BookOpenText } from "lucide-react";
import { useTranslation } from "react-i18next";
import { SheetPicker } from "../../../kit/sheets/index.ts";
import { DocumentNavigation, type DocumentNavigationProps } from "./document-navigation.tsx";
import styles from "./knowledge.module.css";

interface DocumentPickerProps extends DocumentNavigationProps {
  /** What the sheet shows. */
  title: string;
}

/** The documents where there is no room for them beside the sheet. */
export function DocumentPicker({ title, base, onOpen }: DocumentPickerProps) {
  // An empty title would leave the picker without a label, so the name of the navigation stands
  // in.
  const { t } = useTranslation("common");
  return (
    <SheetPicker
      icon={<BookOpenText />}
      title={title}
      label={title || t("knowledgeDocumentNavigation")}
      listLabel={t("knowledgeDocumentNavigation")}
    >
      {(close) => (
        <div className={styles.choice}>
          <DocumentNavigation
            base={base}
            onOpen={(id) => {
              // Closes without waiting: onOpen gives no answer, so the picker goes away whether or
              // not the document gets opened.
              close();
              onOpen(id);
            }}
          />
        </div>
      )}
    </SheetPicker>
  );
}
