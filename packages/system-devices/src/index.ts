export { createSystemDevicesRequest, requestSystemDevices, type ListedDevice } from './requestSystemDevices';
