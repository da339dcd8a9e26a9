import { empresaNoDia } from '@/cadastro/contrato/empresaDeOrigem'
import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import type { CrachaEmitido } from '../tipos'

export const COLECAO = 'crachas_emitidos'
/** O token de um crachá não abre outra coisa. */
export const FINALIDADE = 'cracha'
/** Por quantos dias o endereço do QR abre. */
export const DEZ_ANOS = 3_652
/** Cada letra do endereço deixa o código mais fino, e ele já é pequeno num crachá. */
export const LETRAS_DO_TOKEN = 43

export const caminhoDoCracha = (orgId: string, id: string) => `orgs/${orgId}/${COLECAO}/${id}` as const

/**
 * Os que este lote substitui: os que as pessoas já tinham quando ele foi registrado. O da empresa de que alguém ainda vai sair
 * continua a valer até ao último dia nela.
 */
export const substituidosPor = (
  doLote: readonly CrachaEmitido[],
  delas: readonly CrachaEmitido[],
  pessoas: readonly Funcionario[],
  dia: Dia,
): CrachaEmitido[] => {
  const novoDe = new Map(doLote.map(cracha => [cracha.funcionarioId, cracha]))
  const empresaDe = new Map(pessoas.map(pessoa => [pessoa.id, empresaNoDia(pessoa, dia)]))
  return delas.filter(({ funcionarioId, empresaId, registradoEm, revogadoEm }) => {
    const novo = novoDe.get(funcionarioId)
    if (revogadoEm || !novo || registradoEm >= novo.registradoEm) return false
    return empresaId === novo.empresaId || empresaId !== empresaDe.get(funcionarioId)
  })
}
