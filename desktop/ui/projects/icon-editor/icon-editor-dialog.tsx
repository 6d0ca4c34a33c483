/*
 * Lets the user pick an icon, two colours and an image of their own for a project, and hands the
 * result over as one draft. Edits live in the dialog's own state, so closing it without a submit
 * leaves the caller's draft as it was. A chosen file is checked first, then shown for cropping,
 * and the area reported back is cut out in apply(). That function also checks the colours and
 * calls onApply before onClose; the image leaves as a Blob that still waits for its upload.
 */
import { translateOrvantaError } from "@orvanta/shared/i18n";
import {
  generateProjectCardColorPair,
  normalizeProjectCardIconColor,
  type ProjectCardMetadata,
} from "@orvanta/shared/project-card";
import {
  getWorkflowProjectTypeDefinition,
  type WorkflowProjectType,
} from "@orvanta/shared/project-types";
import { Palette } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Button } from "../../kit/controls/index.ts";
import { DialogDescription } from "../../kit/overlays/index.ts";
import { ErrorText, ModalShell } from "../dialog-frame/index.ts";
import { useBlobAddress } from "./blob-address.ts";
import {
  createCroppedProjectCardImage,
  validateProjectCardImageFile,
  type ImageArea,
} from "./card-image.ts";
import { ProjectIconColorField } from "./color-field.tsx";
import { CustomImage } from "./custom-image.tsx";
import styles from "./icon-editor.module.css";
import { BuiltinIcons, PresetColors } from "./icon-choices.tsx";
import { IconPreview } from "./icon-preview.tsx";
import type { ColorPair } from "./presets.ts";

/** The picture of a project as it will be saved. */
export interface ProjectIconDraft {
  /** Keeps the address of its image until that has been replaced or removed on the server. */
  appCard: ProjectCardMetadata;
  /** An image that waits to be uploaded. */
  pendingImage?: Blob;
  /**
   * Wins over an image: while it is true, apply() hands over no pendingImage and the preview gets
   * null.
   */
  removesImage: boolean;
}

interface ProjectIconEditorDialogProps extends ProjectIconDraft {
  projectName: string;
  projectType: WorkflowProjectType;
  canUpload: boolean;
  /** What is needed for an upload, or what can be uploaded. */
  uploadHint: string;
  /**
   * Work outside the dialog. It disables the controls, but the shell is told only of the dialog's
   * own processing.
   */
  isBusy?: boolean;
  /** Nothing changes before; the dialog asks to be closed next. */
  onApply(draft: ProjectIconDraft): void;
  onClose(): void;
}

/** Is open for as long as it is mounted. */
export function ProjectIconEditorDialog(props: ProjectIconEditorDialogProps) {
  const { appCard, pendingImage, projectName, projectType, onApply, onClose } = props;
  const { t } = useTranslation("desktop");
  // Props give the first values only. A draft that changes while the dialog is mounted doesn't
  // reach these states.
  const [icon, setIcon] = useState(appCard.icon);
  // As they were typed.
  const [colors, setColors] = useState<ColorPair>(appCard);
  const [removesImage, setRemovesImage] = useState(props.removesImage);
  // The file as chosen, uncropped. It comes before pendingImage, both in the preview and in the
  // result.
  const [source, setSource] = useState<File>();
  // Stays undefined until the cropper has reported on the current source; apply() refuses to crop
  // before that.
  const [area, setArea] = useState<ImageArea>();
  const [isProcessing, setIsProcessing] = useState(false);
  const [error, setError] = useState<string>();
  const sourceAddress = useBlobAddress(source);
  const pendingAddress = useBlobAddress(pendingImage);
  const isDisabled = isProcessing || props.isBusy === true;

  // Takes one colour or both and keeps the other. The state starts as the whole appCard, its icon
  // included, which is why the preview sets icon after spreading colors.
  function changeColors(changed: Partial<ColorPair>): void {
    setColors((current) => ({ ...current, ...changed }));
    setError(undefined);
  }

  // A refused file changes nothing but the error, so an earlier choice stays. An accepted one
  // clears the area, which was measured on the image before it, and takes back a removal.
  function chooseImage(file: File): void {
    const issue = validateProjectCardImageFile(file);
    setError(issue && t(issue));
    if (issue) return;
    setSource(file);
    setArea(undefined);
    setRemovesImage(false);
  }

  // The pendingImage prop can't be cleared from here, so the flag hides it until a new file is
  // chosen.
  function removeImage(): void {
    setSource(undefined);
    setRemovesImage(true);
    setError(undefined);
  }

  async function apply(): Promise<void> {
    const iconColor = normalizeProjectCardIconColor(colors.iconColor);
    const iconBackgroundColor = normalizeProjectCardIconColor(colors.iconBackgroundColor);
    // Colours may be half typed until now. If either can't be normalized, nothing is applied, even
    // if only the icon was changed.
    if (!iconColor || !iconBackgroundColor) return setError(t("iconColorFormatRequired"));
    if (source && !(area && sourceAddress)) return setError(t("imageCropStillPreparing"));
    setError(undefined);
    setIsProcessing(true);
    try {
      // Without a new source this is undefined, and the earlier pendingImage is passed on below.
      // With one, the fresh crop replaces it.
      const cropped = source && (await createCroppedProjectCardImage(sourceAddress!, area!));
      onApply({
        appCard: { ...appCard, icon, iconColor, iconBackgroundColor },
        pendingImage: removesImage ? undefined : (cropped ?? pendingImage),
        removesImage,
      });
      onClose();
    } catch (failure) {
      setError(translateOrvantaError(failure));
      // Reset on failure alone, so that the user can try again; after a success the dialog has
      // asked to be closed.
      setIsProcessing(false);
    }
  }

  return (
    <ModalShell
      width="720px"
      icon={<Palette />}
      title={t("editProjectIcon")}
      isBusy={isProcessing}
      onClose={onClose}
      onSubmit={() => void apply()}
      footer={
        <>
          <Button disabled={isDisabled} onClick={onClose}>
            {t("cancel")}
          </Button>
          <Button type="submit" variant="primary" disabled={isDisabled} isBusy={isProcessing}>
            {t(isProcessing ? "generatingPreview" : "done")}
          </Button>
        </>
      }
    >
      <DialogDescription hidden>{t("editProjectIconDescription")}</DialogDescription>
      <IconPreview
        appCard={{ ...appCard, ...colors, icon }}
        iconUrl={removesImage ? null : (sourceAddress ?? pendingAddress)}
        projectName={projectName}
      />
      <CustomImage
        hasImage={Boolean(source ?? pendingImage ?? appCard.iconUrl)}
        removesImage={removesImage}
        source={source && { name: source.name, address: sourceAddress }}
        canUpload={props.canUpload}
        uploadHint={props.uploadHint}
        disabled={isDisabled}
        onChoose={chooseImage}
        onRemove={removeImage}
        onAreaChange={setArea}
      />
      <BuiltinIcons icon={icon} colors={colors} disabled={isDisabled} onChange={setIcon} />
      <PresetColors
        icon={icon}
        colors={colors}
        disabled={isDisabled}
        onChange={changeColors}
        onRandomize={() => {
          const { iconColor, iconBackgroundColor } = generateProjectCardColorPair();
          changeColors({ iconColor, iconBackgroundColor });
        }}
      />
      <div className={styles.colors}>
        <ProjectIconColorField
          label={t("iconColor")}
          fallbackColor="#ffffff"
          value={colors.iconColor}
          disabled={isDisabled}
          onChange={(iconColor) => changeColors({ iconColor })}
        />
        <ProjectIconColorField
          label={t("iconBackgroundColor")}
          fallbackColor={getWorkflowProjectTypeDefinition(projectType).defaultIconBackgroundColor}
          value={colors.iconBackgroundColor}
          disabled={isDisabled}
          onChange={(iconBackgroundColor) => changeColors({ iconBackgroundColor })}
        />
      </div>
      <ErrorText message={error} />
    </ModalShell>
  );
}
