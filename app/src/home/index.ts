export type * from './contracts';
export { FormDialogHost } from './screen/FormDialogHost';
export { FormDialogs } from './screen/FormDialogs';
export { QuickStart } from './screen/QuickStart';
