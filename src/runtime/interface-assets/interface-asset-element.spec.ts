/*
 * Checks how an interface asset gets, uses and releases its data protocol, with a small weather
 * protocol registered under the number 70. Adding a Weather element makes the registry build a
 * WeatherProtocol, which puts itself into `made` and records the configurations it is asked and
 * disposed with. The tests share that list, so it is renewed before each of them.
 */
import { Wrapper } from '../../core/binding/wrapper';
import { Action } from '../../core/declaration/action';
import { Asset } from '../../core/declaration/asset';
import { Property } from '../../core/declaration/property';
import type { InterfaceAssetConfiguration } from '../../core/element-json/records';
import { TestStage } from '../../testing/test-stage';
import type { GlobalVariable } from './global-variable';
import './global-variable';
import './hcms-asset';
import { InterfaceAssetElement } from './interface-asset-element';
import { type DataProtocol, Protocol } from './protocol-registry';

class Forecast extends Wrapper {
  @Property({ type: String }) sky = 'cloudy';

  @Action({})
  refresh(): void {
    this.sky = 'clear';
  }
}

let made: WeatherProtocol[] = [];

/**
 * The delegate runs when an asset asks for protocol 70, not on registration, so it may name the
 * class declared below it.
 */
@Protocol({ name: 70, managerDelegate: (configuration) => new WeatherProtocol(configuration) })
class WeatherProtocol implements DataProtocol {
  readonly forecast = new Forecast();
  readonly askedWith: unknown[] = [];
  readonly disposedWith: unknown[] = [];
  readonly asset: unknown;

  constructor(configuration: InterfaceAssetConfiguration) {
    // Set already, because applyConfiguration defines the back reference before it creates the
    // protocol.
    this.asset = configuration['interfaceAsset'];
    made.push(this);
  }

  getRootWrapper(configuration: unknown): Wrapper {
    this.askedWith.push(configuration);
    return this.forecast;
  }

  dispose(configuration: unknown): void {
    this.disposedWith.push(configuration);
    this.forecast.dispose();
  }
}

@Asset({ name: 'TestWeather' })
class Weather extends InterfaceAssetElement {}

/**
 * The given fields come last, so `weather({ protocol: undefined })` really replaces the 70.
 */
function weather(fields: object = {}): InterfaceAssetConfiguration {
  return { type: 'TestWeather', korvelId: 1, protocol: 70, ...fields };
}

describe('InterfaceAssetElement', () => {
  beforeEach(() => {
    made = [];
  });

  it('hands bindings and actions to the root wrapper of its protocol', async () => {
    const stage = TestStage.open();
    await stage.add(weather());
    const sky = await stage.add<GlobalVariable>({
      type: 'GlobalVariable',
      properties: { output: 'player://experience/1/sky' },
    });
    const button = await stage.add<GlobalVariable>({
      type: 'GlobalVariable',
      triggers: [{ trigger: 'outputChanged', actions: [{ name: 'refresh', target: 1 }] }],
    });
    expect(sky.output).toBe('cloudy');

    button.setOutput('pressed');
    await stage.clock.settle();

    expect(sky.output).toBe('clear');
  });

  it('can be reached from its configuration, which stays plain data', async () => {
    const asset = await TestStage.open().add(weather());

    expect(made[0].asset).toBe(asset);
    // The back reference is not enumerable, so JSON.stringify skips it instead of failing on the
    // circle from element to configuration.
    expect(JSON.parse(JSON.stringify(asset.configuration))).toEqual(weather());
  });

  it.each([3, undefined])('has no data with the protocol %s', async (protocol) => {
    const asset = await TestStage.open().add<Weather>(weather({ protocol }));

    expect(asset.getRootWrapper()).toBeUndefined();
    expect(asset.getTargetFromAction('takeSnapshot')).toBeNull();
  });

  it('keeps its protocol when it is reset, and lets it go once', async () => {
    const stage = TestStage.open();
    const configuration = weather();
    const asset = await stage.add<Weather>(configuration);

    asset.applyConfiguration(configuration, true);
    await stage.remove(asset);
    asset.dispose();

    // One inner list shows that the reset, which skips bindings, made no second protocol. Its
    // single entry shows one release: dispose clears the field, so a repeated call finds nothing
    // to let go.
    expect(made.map(({ disposedWith }) => disposedWith)).toEqual([[configuration]]);
  });

  it('as a headless-content base, has its own root wrapper built at once', () => {
    const configuration = weather({ type: 'HCMSBase' });

    TestStage.open().build(configuration);

    // An InterfaceAssetElement asks without an argument; this type passes its configuration, and
    // does so during the build.
    expect(made[0].askedWith).toEqual([configuration]);
  });
});
