export type * from './contracts';
export { createUserProfileModule } from './createUserProfileModule';
export { ProfileCoreApi } from './ProfileCoreApi';
export { ProfileServerApi } from './ProfileServerApi';
