import { Info, ShieldAlert, TriangleAlert } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { Button } from "../controls/index.ts";
import {
  setDesktopConfirmHandler,
  type DesktopAnswer,
  type DesktopConfirmOptions,
} from "../question/index.ts";
import styles from "./confirm-dialog.module.css";
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "./dialog.tsx";

interface Question extends DesktopConfirmOptions {
  id: number;
  settle(answer: DesktopAnswer): void;
}

const toneConfig = {
  default: { Icon: Info, tone: "accent", variant: "primary" },
  warning: { Icon: TriangleAlert, tone: "warning", variant: "primary" },
  danger: { Icon: ShieldAlert, tone: "danger", variant: "danger" },
} as const;

/** Shows what `requestDesktopConfirm` asks, one question after another. Stands once in the page. */
export function DesktopConfirmDialogHost() {
  const questions = useRef<Question[]>([]);
  const [shown, setShown] = useState<Question>();

  useEffect(() => {
    const waiting = questions.current;
    let lastId = 0;
    const stop = setDesktopConfirmHandler((options) => {
      const { promise, resolve } = Promise.withResolvers<DesktopAnswer>();
      waiting.push({ ...options, id: ++lastId, settle: resolve });
      setShown(waiting[0]);
      return promise;
    });
    return () => {
      stop();
      for (const question of waiting.splice(0)) question.settle(false);
    };
  }, []);

  if (!shown) return undefined;
  return (
    <QuestionDialog
      key={shown.id}
      question={shown}
      onAnswer={(answer) => {
        questions.current.shift()?.settle(answer);
        setShown(questions.current[0]);
      }}
    />
  );
}

interface QuestionDialogProps {
  question: Question;
  onAnswer(answer: DesktopAnswer): void;
}

function QuestionDialog({ question, onAnswer }: QuestionDialogProps) {
  const { t } = useTranslation("desktop");
  const { description, details = [], cancelLabel, otherLabel, confirmLabel } = question;
  const { Icon, tone, variant } = toneConfig[question.tone ?? "default"];
  const descriptionId = description && `desktop-confirm-description-${question.id}`;
  return (
    <Dialog onOpenChange={() => onAnswer(false)}>
      <DialogContent
        width="420px"
        showCloseButton={false}
        data-tone={tone}
        aria-describedby={descriptionId}
      >
        <DialogHeader icon={<Icon />}>
          <DialogTitle>{question.title}</DialogTitle>
          {description && <DialogDescription id={descriptionId}>{description}</DialogDescription>}
        </DialogHeader>
        {details.length > 0 && (
          <DialogBody>
            <ul className={styles.details}>
              {details.map((detail, place) => (
                <li key={place}>{detail}</li>
              ))}
            </ul>
          </DialogBody>
        )}
        <DialogFooter>
          {cancelLabel !== null && (
            <Button onClick={() => onAnswer(false)}>{cancelLabel ?? t("cancel")}</Button>
          )}
          {otherLabel && <Button onClick={() => onAnswer("other")}>{otherLabel}</Button>}
          <Button variant={variant} onClick={() => onAnswer(true)}>
            {confirmLabel ?? t("confirm")}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
