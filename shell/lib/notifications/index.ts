export { defineSetAlwaysOnTop } from './defineSetAlwaysOnTop';
export { defineSetPermissions } from './defineSetPermissions';
export { defineSystemNotify } from './resolveShowNotify';
