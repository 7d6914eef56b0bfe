import { createConnectorLogger } from '../logger';

const log = createConnectorLogger('createSafeTest');

/** A caller's own test. Where that throws `otherwise` holds, since in a guard it would end the machine for good. */
export function createSafeTest<Value>(test: (value: Value) => boolean, otherwise: boolean): (value: Value) => boolean {
  return (value) => {
    try {
      return test(value);
    } catch (error) {
      log('a test failed', error);
      return otherwise;
    }
  };
}
