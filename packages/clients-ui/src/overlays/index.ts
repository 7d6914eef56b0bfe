export { Modal, type ModalProps } from './Modal/Modal';
export { ModalLayout, type ModalLayoutProps } from './Modal/ModalLayout';
export {
  ModalActions,
  ModalActionsItem,
  type ModalActionsItemProps,
  ModalContent,
  type ModalContentProps,
  ModalFooter,
  type ModalFooterProps,
  ModalHeader,
  type ModalHeaderProps,
  ModalHeading,
  type ModalHeadingProps,
  ModalSecondaryFooter,
} from './Modal/modalParts';
export {
  ModalContentDEPRECATED,
  ModalDeprecated,
  ModalDeprecatedHeader,
  type ModalDeprecatedHeaderProps,
  type ModalDeprecatedProps,
} from './ModalDeprecated/ModalDeprecated';
export { ModalHost, type ModalHostProps } from './ModalHost/ModalHost';
export { NotificationsPlaceContainer } from './NotificationsPlaceContainer/NotificationsPlaceContainer';
export { PositioningOverlay, type PositioningOverlayProps } from './PositioningOverlay/PositioningOverlay';
export { DialogTitleContext } from './dialogTitle';
export { Snackbar, type SnackbarAction, type SnackbarOptions, type SnackbarReference } from './Snackbar/Snackbar';
