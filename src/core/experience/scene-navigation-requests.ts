import { ListenerList } from '../observation/listener-list';

export enum NavigationDirection {
  Next = 0,
  Previous = 1,
}

export type SceneNavigationListener = (direction: NavigationDirection) => void;

const listeners = new ListenerList<[NavigationDirection]>();

/** Lets what stands outside of the running experience, such as a replayed test, turn its scenes. */
export class SceneNavigationRequests {
  static subscribeToSceneNavigationRequests(listener: SceneNavigationListener): void {
    listeners.add(listener);
  }

  static unsubscribeFromSceneNavigationRequests(listener: SceneNavigationListener): void {
    listeners.removeAll(listener);
  }

  static requestSceneNavigation(direction: NavigationDirection): void {
    listeners.deliver(direction);
  }
}
