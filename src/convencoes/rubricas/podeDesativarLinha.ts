/*
 * Decides whether a rubrica may be deactivated and, if not, returns the first obstacle with what
 * to do about it and where. The checks go from the row itself to its use in payroll, then to what
 * the government still needs, and last to its pending events. Their order matters because one
 * refusal is shown at a time. The caller gathers the uses and events beforehand, and a use left
 * undefined does not block.
 */
import type { Dia, Mes } from '@/data/calendario/dias'
import { diaBr, mesBr } from '@/data/calendario/textos'
import type { EventoEsocial } from '@/esocial/tipos'
import { nomeDaVerba, type RubricaDaEmpresa } from './rubricaDaEmpresa'

export interface UsosDaRubrica {
  lancavel?: boolean
  mesesComLancamento?: readonly Mes[]
  /** O S-1010 dela nunca foi aceito. */
  foraDoGoverno?: boolean
  mesesQueCitam?: readonly Mes[]
  verbaAte?: Dia | null
}

export interface RecusaDaRubrica {
  motivo: string
  oQueFazer: string | null
  /**
   * Tells the caller which place the obstacle belongs to; null when there is none to point at.
   */
  onde: 'verba' | 'contracheque' | 'lancamentos' | 'folha_a_enviar' | 'rascunho' | 'a_caminho' | null
}

/**
 * A draft is left out on purpose of this list: it can be discarded, so it gets its own refusal
 * below.
 */
export const estaACaminho = ({ situacao }: Pick<EventoEsocial, 'situacao'>): boolean =>
  ['aguardando_dependencia', 'na_fila', 'enviado'].includes(situacao)

/**
 * The literal false lets TypeScript narrow the result by pode.
 */
const recusa = (motivo: string, oQueFazer: string, onde: RecusaDaRubrica['onde'] = null) => ({
  pode: false as const,
  motivo,
  oQueFazer,
  onde,
})

/**
 * Sorting comes before mesBr because the raw months, such as 2024-01, sort by date as text.
 * Repeats are dropped and undefined gives an empty list.
 */
const emOrdem = (meses: readonly Mes[] = []) => [...new Set(meses)].sort().map(mesBr)

export function podeDesativarLinha(
  linha: RubricaDaEmpresa,
  eventos: readonly Pick<EventoEsocial, 'situacao'>[],
  usos: UsosDaRubrica,
): { pode: true } | ({ pode: false } & RecusaDaRubrica) {
  if (linha.tipo !== 'rubrica')
    return recusa('Só rubrica se desativa por aqui.', 'Lotação e estabelecimento vêm do cadastro.')
  if (linha.desativada) return recusa('Já está desativada.', 'Para voltar a usar, reative.')
  if (linha.dados.verba)
    return recusa(
      `A folha usa esta rubrica na verba "${nomeDaVerba(linha.dados.verba)}".`,
      'Ligue a verba a outra rubrica antes.',
      'verba',
    )
  if (usos.lancavel)
    return recusa(
      'Está em uso no contracheque (Rubricas da empresa).',
      'Abra a rubrica em "Rubricas da empresa" e toque em "Parar de usar".',
      'contracheque',
    )

  const lancados = emOrdem(usos.mesesComLancamento)
  const citam = emOrdem(usos.mesesQueCitam)
  // At most three months are named: with five, the message lists three and adds "e mais 2".
  if (lancados.length)
    return recusa(
      `Há lançamento da folha com esta rubrica em ${lancados.slice(0, 3).join(', ')}${lancados.length > 3 ? ` e mais ${lancados.length - 3}` : ''}.`,
      'Feche o mês ou cancele o lançamento na Prévia da Folha.',
      'lancamentos',
    )
  // Months that cite the rubrica block it just while its S-1010 has not been accepted; once
  // accepted, the same months let it through.
  if (usos.foraDoGoverno && citam.length)
    return recusa(
      `Ainda não está no governo, e a folha de ${citam.slice(0, 3).join(', ')} usa esta rubrica.`,
      'Gere e envie o S-1010 dela antes: sem ele, o governo recusa a folha desse mês.',
      'folha_a_enviar',
    )
  if (usos.foraDoGoverno && usos.verbaAte)
    return recusa(
      `Ainda não está no governo, e a folha usou esta rubrica até ${diaBr(usos.verbaAte)}.`,
      'Gere e envie o S-1010 dela antes, ou espere a folha desse mês ser enviada.',
      'folha_a_enviar',
    )

  if (eventos.some(({ situacao }) => situacao === 'rascunho'))
    return recusa('Tem um S-1010 em rascunho.', 'Descarte o rascunho na aba Pede ação.', 'rascunho')
  if (eventos.some(estaACaminho))
    return recusa(
      'O S-1010 dela está a caminho do governo.',
      'Espere a resposta do governo e tente de novo.',
      'a_caminho',
    )
  return { pode: true }
}
