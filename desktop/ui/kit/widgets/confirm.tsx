/** Yes-or-no questions, which any code may ask: a view as well as an action of the store. */
import { useTranslation } from "react-i18next";
import { create } from "zustand";
import { Button } from "./button.tsx";
import { Dialog } from "./dialog.tsx";

export interface DesktopConfirmOptions {
  title: string;
  description?: string;
  confirmLabel?: string;
  /** "danger" where the user loses something. */
  tone?: "default" | "danger";
}

interface Question extends DesktopConfirmOptions {
  id: string;
  settle(isConfirmed: boolean): void;
}

/** They are shown one after another, in the order in which they were asked. */
const useQuestions = create<Question[]>()(() => []);

/** False also when the user closes the question without an answer. */
export function requestDesktopConfirm(options: DesktopConfirmOptions): Promise<boolean> {
  const { promise, resolve } = Promise.withResolvers<boolean>();
  const question: Question = {
    ...options,
    id: crypto.randomUUID(),
    settle(isConfirmed) {
      useQuestions.setState((questions) => questions.filter((other) => other !== question), true);
      resolve(isConfirmed);
    },
  };
  useQuestions.setState((questions) => [...questions, question], true);
  return promise;
}

/** Stands once in the page. */
export function DesktopConfirmDialogHost() {
  const { t } = useTranslation("common");
  const question = useQuestions((questions) => questions[0]);
  if (!question) return undefined;
  const { id, title, description, confirmLabel, tone, settle } = question;
  return (
    <Dialog
      key={id}
      title={title}
      description={description}
      onClose={() => settle(false)}
      onSubmit={() => settle(true)}
      actions={
        <>
          <Button onClick={() => settle(false)}>{t("cancel")}</Button>
          <Button type="submit" variant={tone === "danger" ? "danger" : "primary"}>
            {confirmLabel ?? t("confirm")}
          </Button>
        </>
      }
    />
  );
}
