import type { CrachaEmitido } from '../tipos'

export const COLECAO = 'crachas_emitidos'
/** O token de um crachá não abre outra coisa. */
export const FINALIDADE = 'cracha'
/** Por quantos dias o endereço do QR abre. */
export const DEZ_ANOS = 3_652
/** Cada letra do endereço deixa o código mais fino, e ele já é pequeno num crachá. */
export const LETRAS_DO_TOKEN = 43

export const caminhoDoCracha = (orgId: string, id: string): string => `orgs/${orgId}/${COLECAO}/${id}`

/** Os de uma pessoa que este lote substitui: os que ela já tinha quando ele foi registrado. */
export const substituidosPor = (
  doLote: readonly CrachaEmitido[],
  daPessoa: readonly CrachaEmitido[],
): CrachaEmitido[] => {
  const registradoEm = new Map(doLote.map(cracha => [cracha.funcionarioId, cracha.registradoEm]))
  return daPessoa.filter(
    ({ funcionarioId, registradoEm: em, revogadoEm }) => !revogadoEm && em < (registradoEm.get(funcionarioId) ?? ''),
  )
}
