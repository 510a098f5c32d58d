import { HCMSComponentWrapper } from './hcms-component-wrapper';

/** A component that only holds properties and other components. */
export class HCMSComponentGroupWrapper extends HCMSComponentWrapper {
  static override readonly className: string = 'HCMSComponentGroupWrapper';
}
