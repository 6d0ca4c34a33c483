/*
 * Shows an image behind a square that the user moves and zooms, and reports the area inside it in
 * pixels of the image. Position and zoom are held here and fed back to the cropper, whose
 * stylesheet is imported because its own injection is turned off.
 */
import { useState } from "react";
import Cropper from "react-easy-crop";
import "react-easy-crop/react-easy-crop.css";
import { useTranslation } from "react-i18next";
import { Slider } from "../../kit/controls/index.ts";
import type { ImageArea } from "./card-image.ts";
import styles from "./icon-editor.module.css";

/**
 * Shared by the cropper and the slider, so both end at the same zoom.
 */
const MAX_ZOOM = 3;

interface ImageCropProps {
  address: string;
  disabled?: boolean;
  /** Told when the image is there, and after each change. */
  onAreaChange(area: ImageArea): void;
}

/** Moves and enlarges an image behind a square. */
export function ImageCrop({ address, disabled, onAreaChange }: ImageCropProps) {
  const { t } = useTranslation("desktop");
  const [crop, setCrop] = useState({ x: 0, y: 0 });
  // Set by the cropper and by the slider alike. Its label is rounded: 1.57 is shown as 1.6x.
  const [zoom, setZoom] = useState(1);
  return (
    <div className={styles.crop}>
      <div className={styles.cropPane}>
        <Cropper
          image={address}
          aspect={1}
          crop={crop}
          zoom={zoom}
          maxZoom={MAX_ZOOM}
          disableAutomaticStylesInjection
          onCropChange={setCrop}
          onZoomChange={setZoom}
          onCropComplete={(_, area) => onAreaChange(area)}
        />
      </div>
      <div className={styles.zoom}>
        {t("zoom")}
        <Slider
          aria-label={t("imageCropZoom")}
          min={1}
          max={MAX_ZOOM}
          step={0.01}
          disabled={disabled}
          value={[zoom]}
          onValueChange={([next]) => setZoom(next!)}
        />
        <span>{zoom.toFixed(1)}x</span>
      </div>
    </div>
  );
}
