import type { Cabecalho, ComLinhas, LinhaGuardada } from '@nuvem/comum/linhas'
import type { Mes } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { AdiantamentoFechado, LinhaDoAdiantamento } from './tipos'

export const idDoAdiantamento = (competencia: Mes, empresaId: string): string => `${competencia}__${empresaId}`

export const ADIANTAMENTO_COM_LINHAS: ComLinhas<AdiantamentoFechado, 'linhas'> = {
  colecao: 'adiantamentos_fechados',
  linhas: 'adiantamentos_fechados_linhas',
  campo: 'linhas',
  procura: ({ funcionarioId }, { competencia, empresaId }) => ({ funcionarioId, competencia, empresaId }),
}

export type CabecalhoDoAdiantamento = Omit<AdiantamentoFechado, 'linhas'> & Cabecalho & { id: string }
export type LinhaGuardadaDoAdiantamento = LinhaGuardada<LinhaDoAdiantamento> & { id: string }

/** Nulo enquanto as linhas lidas não são as dos cabeçalhos: meio adiantamento descontaria de menos. */
export function juntarAdiantamentos(
  cabecalhos: readonly CabecalhoDoAdiantamento[],
  guardadas: readonly LinhaGuardadaDoAdiantamento[],
): AdiantamentoFechado[] | null {
  const porRegistro = agruparPor(guardadas, ({ registroId, versao }) => `${registroId}/${versao}`)
  const registros: AdiantamentoFechado[] = []
  for (const { id, linhasGuardadas, ...cabecalho } of cabecalhos) {
    const linhas = porRegistro.get(`${id}/${linhasGuardadas.versao}`) ?? []
    if (linhas.length !== linhasGuardadas.total) return null
    registros.push({ ...cabecalho, linhas: linhas.map(({ linha }) => linha) })
  }
  return registros
}
