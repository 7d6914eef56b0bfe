export {
  createSystemDevicesRequest,
  requestSystemDevices,
  type InputKind,
  type ListedDevice,
} from './requestSystemDevices';
