/** From the file that a user chooses to the square image that a project's card shows. */
import { translateDesktop, type MessageKey } from "@orvanta/shared/i18n";

const SUPPORTED_PROJECT_CARD_IMAGE_TYPES = ["image/png", "image/jpeg", "image/webp"];
export const PROJECT_CARD_IMAGE_ACCEPT = SUPPORTED_PROJECT_CARD_IMAGE_TYPES.join(",");
const PROJECT_CARD_IMAGE_INPUT_MAX_BYTES = 10 * 1024 * 1024;
/** Its width and height in pixels. */
const PROJECT_CARD_IMAGE_OUTPUT_SIZE = 512;

/** In pixels of the image. */
export interface ImageArea {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** What keeps a file from being a project's image. */
export function validateProjectCardImageFile({
  type,
  size,
}: Pick<File, "type" | "size">): MessageKey<"desktop"> | undefined {
  if (!SUPPORTED_PROJECT_CARD_IMAGE_TYPES.includes(type)) return "imageInvalidType";
  if (size === 0) return "imageEmpty";
  return size > PROJECT_CARD_IMAGE_INPUT_MAX_BYTES ? "imageTooLarge" : undefined;
}

/** The square part of an image, as large as cards need it. Fails with a text for the user. */
export async function createCroppedProjectCardImage(
  imageUrl: string,
  { x, y, width, height }: ImageArea,
): Promise<Blob> {
  const image = await loadImage(imageUrl);
  const canvas = document.createElement("canvas");
  const size = PROJECT_CARD_IMAGE_OUTPUT_SIZE;
  canvas.width = canvas.height = size;
  const context = canvas.getContext("2d");
  if (!context) throw new Error(translateDesktop("imageProcessingUnavailable"));
  context.imageSmoothingEnabled = true;
  context.imageSmoothingQuality = "high";
  const place = [Math.max(0, x), Math.max(0, y)] as const;
  context.drawImage(image, ...place, Math.max(1, width), Math.max(1, height), 0, 0, size, size);
  const content = await new Promise<Blob | null>((resolve) => {
    canvas.toBlob(resolve, "image/webp", 0.9);
  });
  if (!content) throw new Error(translateDesktop("imageCropFailed"));
  return content;
}

async function loadImage(url: string): Promise<HTMLImageElement> {
  const image = new Image();
  image.src = url;
  try {
    await image.decode();
  } catch {
    throw new Error(translateDesktop("imageLoadFailed"));
  }
  return image;
}
