export { FeatureTour } from './FeatureTour';
export { beforeCallStepDefinitions } from './steps/beforeCallStepDefinitions';
export { blockingContentTestIds } from './steps/blockingContentTestIds';
export { inCallStepDefinitions } from './steps/inCallStepDefinitions';
