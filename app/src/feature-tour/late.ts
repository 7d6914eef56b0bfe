export { FeatureTourRunner } from './runner/FeatureTourRunner';
