/*
 * Lets the user choose, crop or remove an image for a project's card. The visible button opens a
 * hidden file input, and the chosen file goes to the parent, which sends back a `source`; once
 * that has an address, the cropper appears and reports its area through `onAreaChange`. The
 * address is also the cropper's key, so another image starts with a fresh one. Nothing is uploaded
 * or deleted here.
 */
import { Trash2, Upload } from "lucide-react";
import { lazy, useRef } from "react";
import { useTranslation } from "react-i18next";
import { Button } from "../../kit/controls/index.ts";
import { LateView } from "../../kit/late-view/index.ts";
import { PanelSection } from "../../kit/sheets/index.ts";
import { PROJECT_CARD_IMAGE_ACCEPT, type ImageArea } from "./card-image.ts";

/**
 * `lazy` needs a default export, so the named one is wrapped as such. The module is first fetched
 * when an image is there to be cropped.
 */
const ImageCrop = lazy(async () => ({ default: (await import("./image-crop.tsx")).ImageCrop }));

interface CustomImageProps {
  /** Whether the card has an image, or is to get one. */
  hasImage: boolean;
  /**
   * Decides just the text of the description, and is looked at when there is no `source`.
   */
  removesImage: boolean;
  /** The image that is being cropped. */
  source?: { name: string; address?: string };
  /**
   * Concerns choosing a file. Removing an image depends on `disabled` alone.
   */
  canUpload: boolean;
  /** What is needed for an upload, or what can be uploaded. */
  uploadHint: string;
  disabled: boolean;
  /**
   * Gets the file as chosen; `accept` is merely a hint to the file dialog, so type and size still
   * have to be checked.
   */
  onChoose(file: File): void;
  onRemove(): void;
  onAreaChange(area: ImageArea): void;
}

/** An image in place of the icon. */
export function CustomImage(props: CustomImageProps) {
  const { hasImage, removesImage, source, canUpload, uploadHint, disabled } = props;
  const { t } = useTranslation("desktop");
  const chooser = useRef<HTMLInputElement>(null);
  // The order matters: an image being cropped comes before a pending removal, and that before the
  // plain question of whether there is an image.
  const state = source
    ? t("croppingImage", { name: source.name })
    : removesImage
      ? t("useBuiltinIconAfterSave")
      : t(hasImage ? "customImageReady" : "usingBuiltinIcon");
  const canChoose = canUpload && !disabled;
  return (
    <PanelSection
      title={t("customImage")}
      description={`${state} · ${uploadHint}`}
      actions={
        <>
          <input
            ref={chooser}
            type="file"
            hidden
            aria-label={t("selectProjectImageFile")}
            accept={PROJECT_CARD_IMAGE_ACCEPT}
            disabled={!canChoose}
            onChange={({ currentTarget }) => {
              // Taken out before the value is cleared, because clearing also empties the list.
              // With an empty list `file` is undefined and nothing is reported.
              const [file] = currentTarget.files ?? [];
              // So that the same file can be chosen again.
              currentTarget.value = "";
              if (file) props.onChoose(file);
            }}
          />
          <Button disabled={!canChoose} title={uploadHint} onClick={() => chooser.current!.click()}>
            <Upload />
            {t(hasImage ? "reselect" : "selectImage")}
          </Button>
          {hasImage && (
            <Button disabled={disabled} onClick={props.onRemove}>
              <Trash2 />
              {t("removeImage")}
            </Button>
          )}
        </>
      }
    >
      {source?.address && (
        <LateView label={t("customImage")}>
          <ImageCrop
            key={source.address}
            address={source.address}
            disabled={disabled}
            onAreaChange={props.onAreaChange}
          />
        </LateView>
      )}
    </PanelSection>
  );
}
