export { InitialSetupWizard } from './InitialSetupWizard';
export { InitialSetupWizardCoreApi } from './InitialSetupWizardCoreApi';
