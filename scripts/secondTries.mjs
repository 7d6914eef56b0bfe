/** Reporter that names, after all else, each test that passed only when it was tried again. */
export default class SecondTries {
  /** @param {readonly import('vitest/node').TestModule[]} modules */
  onTestRunEnd(modules) {
    const tests = modules.flatMap(({ children }) => [...children.allTests('passed')]);
    const retried = tests.filter((test) => test.diagnostic()?.flaky);
    if (retried.length === 0) return;
    console.log('Passed only at the second try, so each has a fault to find:');
    for (const test of retried) {
      const [reason] = (test.result().errors?.[0]?.message ?? '').split('\n');
      console.log(`  ${test.module.relativeModuleId} > ${test.fullName}\n    ${reason}`);
    }
  }
}
