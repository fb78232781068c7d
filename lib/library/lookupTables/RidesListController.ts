/*
 * Fills the list of rides from the server's task answers. After initialize has subscribed to
 * Quorva.OnTasksChanged, an answer goes to the inherited handleNewQuorvaResponse, and the lookups
 * here read the resulting Items.
 */
import type { Session } from "../../base/Session";
import { SessionCompanyBasedLookupEntity } from "../../base/SessionCompanyBasedLookupEntity";
import type { HasQuorva } from "../quorva/HasQuorva";
import { EoQVResponseTasks } from "../tasks/records/EoQVResponseTasks";
import { type EoRide, EoRides, EoRidesListState } from "./EoRide";

type RidesListSession = Session & HasQuorva;

/** Keeps the rides as the office planned them. They come with each task list and are never asked for by themselves. */
export class RidesListController extends SessionCompanyBasedLookupEntity<EoRide, EoRides, EoRidesListState> {
  declare readonly Session: RidesListSession;

  constructor(session: RidesListSession) {
    super(EoRidesListState, session, EoRides, "", "RequestTasks", EoQVResponseTasks, "Rides");
  }

  override async initialize(): Promise<void> {
    await super.initialize();
    this.Session.Quorva.OnTasksChanged.subscribeToEvent(this, async (answer) => {
      // An answer that comes while the session is not ready is not handled here, and no later
      // attempt is made with it.
      if (await this.sessionIsReady()) await this.handleNewQuorvaResponse(answer);
    });
  }

  override async loadSessionTutorialData(): Promise<void> {
    await super.loadSessionTutorialData();
    // No server answer is involved in this path, so the listeners are told here that there are
    // rides to show.
    this.OnChanged.triggerEvent(this.Items);
  }

  get HaveRides(): boolean {
    return this.Count > 0;
  }

  byRideId(rideId: number): EoRide | undefined {
    return this.Items.find((ride) => ride.RideId === rideId);
  }
}
