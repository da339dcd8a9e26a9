import type { DispositivoPareado } from '../tipos'

type PostosGuardados = Pick<DispositivoPareado, 'postoId' | 'postosIds'>

const semVaziosNemRepetidos = (ids: readonly (string | null | undefined)[]): string[] => [
  ...new Set(ids.flatMap(id => id?.trim() || [])),
]

/** Os postos que o relógio atende, com o principal na frente. Nenhum quer dizer todos os do cliente. */
export const postosDoRelogio = (relogio: PostosGuardados | null | undefined): string[] =>
  semVaziosNemRepetidos([relogio?.postoId, ...(relogio?.postosIds ?? [])])

/** A forma em que os postos de um relógio se guardam: os dois campos, sempre juntos. */
export function normalizarPostos(ids: readonly string[]): Required<PostosGuardados> {
  const postosIds = semVaziosNemRepetidos(ids)
  return { postoId: postosIds[0] ?? null, postosIds }
}
