/** Coleção `feedbacks`. */
export interface AvaliacaoDoPosto {
  id: string
  postoId: string
  /** De 0 a 10. */
  nota: number
  /** Uma data ISO. */
  data: string
}
