import { Service } from '../../core/declaration/service-registry';
import { CrashReportService } from '../../core/diagnostics/crash-report-service';
import { isFlatLayout, isSceneFilesLayout } from '../../core/element-json/guards';
import type { ElementJson, ExperienceConfiguration } from '../../core/element-json/records';
import { ErrorCode } from '../../core/errors/error-code';
import { PlayerError } from '../../core/errors/player-error';
import { LoggerService } from '../../core/logging/logger-service';
import { ResourceService } from '../../core/resources/resource-service';
import type { Experience } from '../experience/experience';
import {
  FileBySceneExportSerializer,
  FlatExportSerializer,
  OneFileExportSerializer,
} from './export-serializers';
import { FlatDeserializationStrategy } from './flat-deserialization-strategy';
import { OneFileDeserializationStrategy } from './one-file-deserialization-strategy';
import { SceneFilesDeserializationStrategy } from './scene-files-deserialization-strategy';
// The runtime's own types and services have no module that is loaded on demand.
import '../containers/group';
import '../experience/experience';
import '../interface-assets/global-variable';
import '../interface-assets/hcms-asset';
import '../snapshots/snapshot-service';

/** Builds the element tree of an experience from its element JSON, whatever the layout. */
@Service({ name: 'SerializationService' })
export class SerializationService {
  static deserialize(json: ElementJson): Experience {
    try {
      // Elements look their files up while they are built.
      for (const resource of (json as ExperienceConfiguration).resources ?? []) {
        ResourceService.register(resource);
      }
      return buildExperience(json);
    } catch (failure) {
      LoggerService.error('player', 'Fail to deserialize.', failure);
      CrashReportService.notify(failure);
      throw new PlayerError(ErrorCode.ExperienceDeserializationFailed_20403, failure);
    }
  }

  /** Builds a scene that has a file of its own, and adds it to the experience. */
  static loadScene(sceneFile: string, experience: Experience): Promise<void> {
    return new SceneFilesDeserializationStrategy().loadJSONScene(sceneFile, experience);
  }

  /** Prints the JSON in all three layouts. */
  static export(json: ElementJson): void {
    console.log('--- EXPORT ONE FILE ---');
    new OneFileExportSerializer().export(json);
    console.log('--- EXPORT FLAT ---');
    new FlatExportSerializer().export(json);
    console.log('--- EXPORT FILE BY SCENE ---');
    new FileBySceneExportSerializer().export(json);
  }
}

function buildExperience(json: ElementJson): Experience {
  if (isFlatLayout(json)) {
    console.log('--- DESERIALIZE FLAT ---');
    return new FlatDeserializationStrategy().deserializeJSON(json);
  }
  if (isSceneFilesLayout(json)) {
    console.log('--- DESERIALIZE FILE BY SCENE ---');
    return new SceneFilesDeserializationStrategy().deserializeJSON(json);
  }
  console.log('--- DESERIALIZE ONE FILE ---');
  return new OneFileDeserializationStrategy().deserializeJSON(json);
}
