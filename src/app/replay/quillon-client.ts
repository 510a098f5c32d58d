/*
 * Links the test service's socket to a `ReplayRun`. Requests from the socket start, stop or
 * describe the run, and the run calls back at a change of state, which is sent to the service.
 * `QuillonReports` serves both: the run uploads its results through it, and this code has it
 * describe the device.
 */
import type { Router } from '@angular/router';
import { io, type Socket } from 'socket.io-client';
import { LoggerService } from '../../core/logging/logger-service';
import { QuillonReports } from './quillon-reports';
import { ReplayRun, type RunRequest, type ScenarioEntry } from './replay-run';

/** Takes the service's requests from its socket, and tells it each change of state. */
export class QuillonClient {
  readonly run: ReplayRun;
  private readonly socket: Socket;
  private readonly reports: QuillonReports;

  constructor(address: string, router: Router, login: (request: RunRequest) => Promise<void>) {
    this.reports = new QuillonReports(address);
    this.run = new ReplayRun({
      router,
      login,
      reports: this.reports,
      // Runs only at a later change of state, never within the constructor of `ReplayRun`, so
      // `socket` is set by then.
      stateChanged: () => this.notifyCurrentStateToQuillon(),
    });
    this.socket = io(address)
      .once('connect', () => {
        this.notifyCurrentStateToQuillon();
        LoggerService.log('quillon', 'Connection with Quillon established with socket: ', address);
      })
      .on('getInfo', () => void this.sendInfo())
      .on('getInfoResponseEnded', (payload: unknown) => {
        LoggerService.log('quillon', 'Quillon has received and processed getInfo.', payload);
        this.notifyCurrentStateToQuillon();
      })
      .on('runExperience', (request?: { scenarii?: ScenarioEntry[] }) => {
        this.run.start(request?.scenarii ?? []);
      })
      .on('stopScenario', () => {
        // Stopping first clears the stored scenario, so that a later page finds nothing to resume.
        this.run.stop();
        window.close();
      });
  }

  resume(): void {
    // Does nothing on a socket that is already connected.
    this.socket.connect();
    this.run.resume();
  }

  private async sendInfo(): Promise<void> {
    try {
      const record = JSON.stringify(await this.reports.describeDevice(this.run.currentState));
      LoggerService.log('quillon', 'Sending to quillon: ', record);
      this.socket.emit('getInfoResponse', record);
    } catch (failure) {
      LoggerService.error('quillon', 'Fail to describe the device to Quillon.', failure);
    }
  }

  private notifyCurrentStateToQuillon(): void {
    this.socket.emit('StateChanged', this.run.currentState);
  }
}
