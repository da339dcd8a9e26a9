/*
 * Records where each policy value came from and who touched the policy. Provenance is a map by
 * field path with one general entry for the rest, while history is a list that grows at the end.
 */
import type { QuemRespondeu } from '@/cadastro/parametros'
import { dataHoraBrAs } from '@/data/calendario/textos'
import type { EventoDaPolitica, PoliticaBeneficio, ProcedenciaDoCampo } from '../tipos'

/**
 * A entrada que vale para todo campo sem a sua. Uma por campo, em cada versão, encheria em poucos anos o registro que
 * guarda todos os parâmetros do DP.
 */
export const DE_TODOS = '*'

export function procedenciaDa(politica: PoliticaBeneficio): Record<string, ProcedenciaDoCampo> {
  const { por = null, porNome = null, em = '' } = politica.historico?.[0] ?? {}
  // The general entry is derived from the first event and the policy's origin, but comes first in
  // the spread, so one already stored replaces it.
  return { [DE_TODOS]: { origem: politica.origem ?? 'semente', por, porNome, em }, ...politica.procedencia }
}

export function procedenciaDoCampo(politica: PoliticaBeneficio, caminho: string): ProcedenciaDoCampo {
  const todas = procedenciaDa(politica)
  return todas[caminho] ?? todas[DE_TODOS]!
}

/**
 * Marks the changed paths as typed by `quem`; the other fields keep their earlier source.
 */
export const comDigitados = (politica: PoliticaBeneficio, caminhos: readonly string[], quem: QuemRespondeu) => ({
  ...procedenciaDa(politica),
  ...Object.fromEntries(caminhos.map(caminho => [caminho, { origem: 'manual' as const, ...quem }])),
})

export function origemDoCampo({ origem, detalhe, porNome, em }: ProcedenciaDoCampo): string {
  const entreParenteses = detalhe ? ` (${detalhe})` : ''
  const autoria = `${porNome ? ` por ${porNome}` : ''}${em ? ` em ${dataHoraBrAs(em)}` : ''}`
  if (origem === 'semente') return `da convenção conferida no sistema${entreParenteses}`
  if (origem === 'pdf') return `lido do PDF${detalhe ? ` "${detalhe}"` : ''}${autoria}`
  return origem === 'tabela' ? `da tabela de convenções${entreParenteses}${autoria}` : `digitado${autoria}`
}

/**
 * Returns a new array, oldest event first. Passing `{}` starts a history from zero.
 */
export const comEvento = (
  { historico = [] }: Pick<PoliticaBeneficio, 'historico'>,
  quem: QuemRespondeu,
  acao: EventoDaPolitica['acao'],
  detalhe: string,
): EventoDaPolitica[] => [...historico, { ...quem, acao, detalhe }]
