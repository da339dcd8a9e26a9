import type { Mes } from '../calendario/dias'
import { type BaseParaCalculo, linhaConfirmada } from './linhas'

export interface TabelaComInicio<T> {
  valor: T
  vigenteDe: Mes
  /** Vazio na que não tem fim. */
  vigenteAte: Mes
}

const tabelasPorBase = new WeakMap<BaseParaCalculo, Map<string, TabelaComInicio<unknown>[]>>()

/** Da mais antiga para a mais nova, montadas uma vez para cada base: a folha pergunta por elas a cada pessoa. */
function tabelasDaChave<T>(chave: string, base: BaseParaCalculo): TabelaComInicio<T>[] {
  const porChave = tabelasPorBase.get(base) ?? new Map<string, TabelaComInicio<unknown>[]>()
  tabelasPorBase.set(base, porChave)
  const prontas =
    porChave.get(chave) ??
    base.linhas
      .filter(linha => linha.chave === chave && linhaConfirmada(linha))
      .map(({ valor, vigencia }) => ({
        valor,
        vigenteDe: (vigencia.inicio ?? '').slice(0, 7),
        vigenteAte: (vigencia.fim ?? '').slice(0, 7),
      }))
      .sort((a, b) => a.vigenteDe.localeCompare(b.vigenteDe))
  porChave.set(chave, prontas)
  return prontas as TabelaComInicio<T>[]
}

/**
 * A tabela do mês; sem mês, a mais nova. Num mês que a Base ainda não conferiu vale a mais próxima: a conta sai, e quem
 * mostra o número avisa de quando ela é.
 */
export function tabelaDoMes<T>(
  chave: string,
  competencia: Mes | null | undefined,
  baseLegal: BaseParaCalculo,
): TabelaComInicio<T> {
  const tabelas = tabelasDaChave<T>(chave, baseLegal)
  const jaComecou = ({ vigenteDe }: TabelaComInicio<T>) => !competencia || vigenteDe <= competencia
  // A de uma medida provisória pode acabar antes da que ela tomou o lugar.
  const tabela =
    tabelas.findLast(uma => jaComecou(uma) && competencia && (!uma.vigenteAte || uma.vigenteAte >= competencia)) ??
    tabelas.findLast(jaComecou) ??
    tabelas[0]
  if (!tabela) throw new Error(`A Base não tem nenhuma tabela "${chave}".`)
  return tabela
}

/** As alíquotas da Base vêm em milionésimos. */
export const MILHAO = 1_000_000
