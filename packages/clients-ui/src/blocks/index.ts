export { Actions, ActionsItem, type ActionsItemProps, type ActionsProps } from './Actions/Actions';
export { AlignContainer, type AlignContainerProps } from './AlignContainer/AlignContainer';
export { ArrowIndicator, type ArrowIndicatorProps } from './ArrowIndicator/ArrowIndicator';
export { AsideHeader } from './AsideHeader/AsideHeader';
export { AsideInfoContainer, type AsideInfoContainerProps } from './AsideInfoContainer/AsideInfoContainer';
export { IndentationContainer, type IndentationContainerProps } from './IndentationContainer/IndentationContainer';
export { LayoutHeader, type LayoutHeaderProps } from './LayoutHeader/LayoutHeader';
