import { matchesAll, type PatternQuestion } from "./patternMatch";

addEventListener("message", ({ data }: MessageEvent<PatternQuestion>) => postMessage(matchesAll(data)));
postMessage("ready");
