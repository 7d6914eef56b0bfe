export { CustomSvgIcons, isCustomIcon } from './Icon/customSvgIcons';
export { getIconContent, Icon, type IconColor, type IconProps, type IconSize } from './Icon/Icon';
export { MaterialIconNames, MaterialSymbolNames } from './Icon/materialIconNames';
export { IconBadge, type IconBadgeProps } from './IconBadge/IconBadge';
export { IconCircle, type IconCircleProps } from './IconCircle/IconCircle';
export { IconLanguage, type IconLanguageProps } from './IconLanguage/IconLanguage';
export { IconText, type IconTextProps } from './IconText/IconText';
export { Logo, type LogoProps, LogoSvg, type LogoSvgProps } from './Logo/Logo';
