/** What a picture shows. The number stands in the name of its file, and the server reads it there. */
export enum UploadType {
  UNDEFINED = 0,
  MISC = 1,
  DOCUMENT = 2,
  DAMAGE = 3,
  /** It answers a question of the office. */
  QUESTIONNAIRE = 4,
}
