/** Who somebody is, in a picture or initials. */
export { getAvatarFallbackText } from "./avatar-text.ts";
export { DesktopUserBadge, type DesktopUserBadgeProps } from "./user-badge.tsx";
export { UserAvatar } from "./user-avatar.tsx";
export { ORVANTA_ICON_SRC, ProductBrand } from "./product-brand.tsx";
