/** What the app uses of the hub protocol's client, which adds itself to jQuery. */
declare module "jquery" {
  interface Outcome {
    done(callback: () => void): Outcome;
    fail(callback: (error: unknown) => void): Outcome;
  }

  export interface HubProxy {
    on(method: string, callback: (...args: never[]) => void): HubProxy;
    invoke(method: string, ...args: unknown[]): Outcome;
  }

  export interface HubConnection {
    createHubProxy(hubName: string): HubProxy;
    /** 0 connecting, 1 connected, 2 reconnecting, 4 disconnected. */
    stateChanged(callback: (change: { newState: 0 | 1 | 2 | 4 }) => void): HubConnection;
    error(callback: (error: Error | undefined) => void): HubConnection;
    start(options: { transport: string }): Outcome;
    stop(): void;
  }

  const jQuery: { hubConnection(url: string, options: { useDefaultPath: boolean }): HubConnection };
  export default jQuery;
}

declare module "signalr";
