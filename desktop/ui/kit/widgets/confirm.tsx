/*
 * Turns a request for confirmation into a promise that the user's answer resolves. The host
 * component hands `ask` over as the handler once it is mounted. Questions wait in one shared
 * queue; the host shows the first, and its answer takes it out, which brings up the next.
 */
import { useEffect } from "react";
import { useTranslation } from "react-i18next";
import { create } from "zustand";
import { setDesktopConfirmHandler, type DesktopConfirmOptions } from "../question/index.ts";
import { Button } from "./button.tsx";
import { Dialog } from "./dialog.tsx";

interface Question extends DesktopConfirmOptions {
  id: string;
  settle(isConfirmed: boolean): void;
}

/** They are shown one after another, in the order in which they were asked. */
const useQuestions = create<Question[]>()(() => []);

function ask(options: DesktopConfirmOptions): Promise<boolean> {
  const { promise, resolve } = Promise.withResolvers<boolean>();
  const question: Question = {
    ...options,
    id: crypto.randomUUID(),
    settle(isConfirmed) {
      // A dialog may report its closing after the answer was given. That second call changes
      // nothing: the question has left the queue, and a promise keeps its first result.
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
  useEffect(() => setDesktopConfirmHandler(ask), []);
  if (!question) return undefined;
  const { id, title, description, confirmLabel, tone, settle } = question;
  // The key gives the next question a new dialog element, which is opened and focused afresh.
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
