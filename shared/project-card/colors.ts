/*
 * Measures the contrast of two colours and draws random pairs that can be read. A draw picks a
 * dark or a light scheme, takes hues, saturations and lightnesses from its ranges, converts them
 * to hex and keeps the first pair with enough contrast. After a fixed number of misses it falls
 * back to the scheme's own pair.
 */
import { normalizeProjectCardColor } from "./card.ts";

/** What WCAG 2 asks of normal text. */
export const MIN_PROJECT_CARD_ICON_CONTRAST = 4.5;

export interface ProjectCardColorPair {
  iconColor: string;
  iconBackgroundColor: string;
  contrastRatio: number;
}

/** Saturation and lightness in percent, from and to. */
interface ColorScheme {
  icon: { saturation: [number, number]; lightness: [number, number] };
  background: { saturation: [number, number]; lightness: [number, number] };
  fallback: { iconColor: string; iconBackgroundColor: string };
}

const DARK_BACKGROUND: ColorScheme = {
  icon: { saturation: [18, 68], lightness: [90, 98] },
  background: { saturation: [42, 82], lightness: [16, 30] },
  fallback: { iconColor: "#f8fafc", iconBackgroundColor: "#1f2937" },
};

const LIGHT_BACKGROUND: ColorScheme = {
  icon: { saturation: [48, 88], lightness: [14, 28] },
  background: { saturation: [22, 62], lightness: [88, 97] },
  fallback: { iconColor: "#111827", iconBackgroundColor: "#f8fafc" },
};

/**
 * Bounds the search, since a `random` that repeats one value would draw the same failing pair
 * forever.
 */
const ATTEMPTS = 24;

/** WCAG 2 relative luminance, 0 to 1. */
export function getProjectCardColorRelativeLuminance(color: string): number {
  const hex = normalizeProjectCardColor(color);
  if (!hex) throw new Error("Project card colors must be #RRGGBB values.");
  const channel = (start: number) => {
    // Each channel is scaled to 0 to 1 and made linear before weighting, as hex values don't grow
    // evenly with light.
    const value = parseInt(hex.slice(start, start + 2), 16) / 255;
    return value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4;
  };
  return 0.2126 * channel(1) + 0.7152 * channel(3) + 0.0722 * channel(5);
}

/** WCAG 2 contrast, 1 to 21. */
export function getProjectCardColorContrastRatio(color: string, background: string): number {
  const luminances = [color, background].map(getProjectCardColorRelativeLuminance);
  // The lighter colour goes on top, so the order of the arguments doesn't matter: black and white
  // give 1.05 / 0.05 = 21.
  return (Math.max(...luminances) + 0.05) / (Math.min(...luminances) + 0.05);
}

/** A readable pair of colours. The same numbers from `random` (0 to 1) always give the same pair. */
export function generateProjectCardColorPair(
  random: () => number = Math.random,
): ProjectCardColorPair {
  const draw = ([from, to]: [number, number]) => from + (to - from) * safeDraw(random);

  // The scheme takes the first draw and each attempt the next six; reordering them changes the
  // pair that a given sequence yields.
  const scheme = safeDraw(random) < 0.5 ? DARK_BACKGROUND : LIGHT_BACKGROUND;
  for (let attempt = 0; attempt < ATTEMPTS; attempt += 1) {
    const backgroundHue = draw([0, 360]);
    // The offset keeps the hues at least 24 degrees apart either way round the circle. The sum may
    // pass 360, which `hslToHex` wraps.
    const iconHue = backgroundHue + draw([24, 336]);
    const pair = withContrast({
      iconColor: hslToHex(iconHue, draw(scheme.icon.saturation), draw(scheme.icon.lightness)),
      iconBackgroundColor: hslToHex(
        backgroundHue,
        draw(scheme.background.saturation),
        draw(scheme.background.lightness),
      ),
    });
    if (pair.contrastRatio >= MIN_PROJECT_CARD_ICON_CONTRAST) return pair;
  }
  return withContrast(scheme.fallback);
}

function withContrast(colors: {
  iconColor: string;
  iconBackgroundColor: string;
}): ProjectCardColorPair {
  const { iconColor, iconBackgroundColor } = colors;
  return {
    ...colors,
    contrastRatio: getProjectCardColorContrastRatio(iconColor, iconBackgroundColor),
  };
}

function safeDraw(random: () => number): number {
  const value = random();
  // Staying below 1 keeps a draw under the upper end of its range; NaN and infinities count as 0.
  return Number.isFinite(value) ? clamp(value, 0, 0.999999999999) : 0;
}

/** Hue in degrees, saturation and lightness in percent. */
export function hslToHex(hue: number, saturation: number, lightness: number): string {
  const s = clamp(saturation, 0, 100) / 100;
  const l = clamp(lightness, 0, 100) / 100;
  // The second remainder brings negative hues into range: -30 becomes 330, which is sextant 5.5
  // and picks the last row below.
  const sextant = (((hue % 360) + 360) % 360) / 60;
  const chroma = (1 - Math.abs(2 * l - 1)) * s;
  const x = chroma * (1 - Math.abs((sextant % 2) - 1));
  const parts = [
    [chroma, x, 0],
    [x, chroma, 0],
    [0, chroma, x],
    [0, x, chroma],
    [x, 0, chroma],
    [chroma, 0, x],
  ][Math.floor(sextant)]!;
  // Adding `l - chroma / 2` lifts the parts to the wanted lightness. Hue 120 at 100 and 50 percent
  // has chroma 1 and lift 0, giving #00ff00. Padding keeps a small value such as 10 at two digits,
  // "0a".
  const digits = parts.map((part) =>
    Math.round((part + l - chroma / 2) * 255)
      .toString(16)
      .padStart(2, "0"),
  );
  return `#${digits.join("")}`;
}

function clamp(value: number, min: number, max: number): number {
  return Math.min(max, Math.max(min, value));
}
