export { Actions, ActionsItem, type ActionsItemProps, type ActionsProps } from './Actions/Actions';
export { AlignContainer, type AlignContainerProps } from './AlignContainer/AlignContainer';
export { ArrowIndicator, type ArrowIndicatorProps } from './ArrowIndicator/ArrowIndicator';
export { AsideHeader } from './AsideHeader/AsideHeader';
export { AsideInfoContainer, type AsideInfoContainerProps } from './AsideInfoContainer/AsideInfoContainer';
export { IndentationContainer, type IndentationContainerProps } from './IndentationContainer/IndentationContainer';
export { LayoutHeader, type LayoutHeaderProps } from './LayoutHeader/LayoutHeader';
export { ScrollContent, type ScrollContentHandle, type ScrollContentProps } from './ScrollContent/ScrollContent';
export { ScrollWrapper, type ScrollWrapperProps } from './ScrollWrapper/ScrollWrapper';
export {
  ContentStateSwitch,
  ContentStateSwitch as LoaderSwitch,
  type ContentStateSwitchProps,
  FormContentStateSwitch,
  type FormContentStateSwitchProps,
  RenderIf,
} from './ContentStateSwitch/ContentStateSwitch';
export { InfoRow, type InfoRowProps } from './InfoRow/InfoRow';
export {
  FieldBoxSection,
  type FieldBoxSectionProps,
  FieldPair,
  Section,
  SectionContent,
  type SectionProps,
  TwoColumns,
} from './Section/Section';
