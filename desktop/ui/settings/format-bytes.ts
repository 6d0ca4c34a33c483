const UNITS = ["B", "KB", "MB", "GB"];

/** As "1.5 KB" or "10 KB": in steps of 1024, with a decimal where it tells more. */
export function formatBytes(value: number | undefined): string {
  if (value === undefined || !Number.isFinite(value) || value <= 0) return "0 B";
  let amount = value;
  let unit = 0;
  while (amount >= 1024 && unit < UNITS.length - 1) {
    amount /= 1024;
    unit += 1;
  }
  const digits = amount >= 10 || unit === 0 ? 0 : 1;
  return `${amount.toFixed(digits)} ${UNITS[unit]}`;
}
