export * from './requestError';
export * from './responseError';
