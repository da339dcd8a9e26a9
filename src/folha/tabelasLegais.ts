import { fonteDaBase } from '@/data/base/fonte'
import { type BaseParaCalculo, linhaConfirmada } from '@/data/base/linhas'
import type { Mes } from '@/data/calendario/dias'

interface TabelaComInicio<T> {
  valor: T
  vigenteDe: Mes
}

const tabelasPorBase = new WeakMap<BaseParaCalculo, Map<string, TabelaComInicio<unknown>[]>>()

/** Montadas uma vez para cada base: a folha pergunta por elas a cada pessoa. */
function tabelasDaChave<T>(chave: string, base: BaseParaCalculo): TabelaComInicio<T>[] {
  const porChave = tabelasPorBase.get(base) ?? new Map<string, TabelaComInicio<unknown>[]>()
  tabelasPorBase.set(base, porChave)
  const prontas =
    porChave.get(chave) ??
    base.linhas
      .filter(linha => linha.chave === chave && linhaConfirmada(linha))
      .map(({ valor, vigencia }) => ({ valor, vigenteDe: (vigencia.inicio ?? '').slice(0, 7) }))
      .sort((a, b) => a.vigenteDe.localeCompare(b.vigenteDe))
  porChave.set(chave, prontas)
  return prontas as TabelaComInicio<T>[]
}

/**
 * A tabela do mês. Num mês que a Base ainda não conferiu vale a mais próxima: a conta sai, e quem mostra o número avisa
 * de quando ela é. Sem `baseLegal`, vale a da página; o servidor passa sempre a do ambiente.
 */
export function tabelaDoMes<T>(chave: string, competencia: Mes, baseLegal = fonteDaBase()): TabelaComInicio<T> {
  const tabelas = tabelasDaChave<T>(chave, baseLegal)
  const tabela = tabelas.findLast(({ vigenteDe }) => vigenteDe <= competencia) ?? tabelas[0]
  if (!tabela) throw new Error(`A Base não tem nenhuma tabela "${chave}".`)
  return tabela
}

export const centavosInteiros = (valor: unknown): number =>
  typeof valor === 'number' && Number.isFinite(valor) ? Math.max(0, Math.round(valor)) : 0

const MILHAO = 1_000_000

interface TabelaDoInss {
  faixas: { ate_centavos: number; aliquota: number }[]
}

const TABELA_DO_INSS = 'folha.inss_empregado.tabela'

/** A tabela muda todo janeiro; até a nova sair, a conta usa a do ano anterior e diz. */
export function avisoDaTabelaDoInss(competencia: Mes, baseLegal?: BaseParaCalculo): string | null {
  const { vigenteDe } = tabelaDoMes(TABELA_DO_INSS, competencia, baseLegal)
  const [ano, daTabela] = [competencia, vigenteDe].map(mes => mes.slice(0, 4))
  return ano! > daTabela! ? `A tabela do INSS de ${ano} ainda não está na Base: a conta usou a de ${daTabela}.` : null
}

/** A contribuição do empregado: cada faixa do salário paga a sua alíquota, até o teto. */
export function inssDoEmpregado(baseCentavos: number, competencia: Mes, baseLegal?: BaseParaCalculo): number {
  const { faixas } = tabelaDoMes<TabelaDoInss>(TABELA_DO_INSS, competencia, baseLegal).valor
  const base = centavosInteiros(baseCentavos)
  let de = 0
  let soma = 0
  for (const { ate_centavos, aliquota } of faixas) {
    soma += Math.max(0, Math.min(base, ate_centavos) - de) * aliquota
    de = ate_centavos
  }
  return Math.round(soma / MILHAO)
}

export interface TabelaDoIrrf {
  dependente_centavos: number
  simplificado_centavos: number
  faixas: { ate_centavos: number | null; aliquota: number; deduzir_centavos: number }[]
}

export const tabelaDoIrrf = (competencia: Mes, baseLegal?: BaseParaCalculo): TabelaDoIrrf =>
  tabelaDoMes<TabelaDoIrrf>('folha.irrf.tabela_mensal', competencia, baseLegal).valor

export interface BaseDoIrrf {
  baseCentavos: number
  caminho: 'simplificado' | 'legais'
  deducaoCentavos: number
  dependentesCentavos: number
}

interface RendimentoDoMes {
  competencia: Mes
  brutoCentavos: number
  inssCentavos?: number
  dependentes?: number
  pensaoCentavos?: number
}

/** O desconto simplificado entra sozinho quando é maior que a soma das deduções legais. */
export function baseDoIrrf({ competencia, ...rendimento }: RendimentoDoMes, baseLegal?: BaseParaCalculo): BaseDoIrrf {
  const { dependente_centavos, simplificado_centavos } = tabelaDoIrrf(competencia, baseLegal)
  const bruto = centavosInteiros(rendimento.brutoCentavos)
  const dependentes = Math.max(0, Math.floor(Number(rendimento.dependentes) || 0)) * dependente_centavos
  const legais = centavosInteiros(rendimento.inssCentavos) + dependentes + centavosInteiros(rendimento.pensaoCentavos)
  const simplificado = Math.min(simplificado_centavos, bruto)
  return simplificado > legais
    ? {
        baseCentavos: bruto - simplificado,
        caminho: 'simplificado',
        deducaoCentavos: simplificado,
        dependentesCentavos: 0,
      }
    : {
        baseCentavos: Math.max(0, bruto - legais),
        caminho: 'legais',
        deducaoCentavos: legais,
        dependentesCentavos: dependentes,
      }
}

export function irrfDaTabela(baseCentavos: number, competencia: Mes, baseLegal?: BaseParaCalculo): number {
  const base = centavosInteiros(baseCentavos)
  const faixa = tabelaDoIrrf(competencia, baseLegal).faixas.find(
    ({ ate_centavos }) => ate_centavos === null || base <= ate_centavos,
  )
  return faixa ? Math.max(0, Math.round((base * faixa.aliquota) / MILHAO) - faixa.deduzir_centavos) : 0
}

interface ReducaoDoIrrf {
  isento_ate_centavos: number
  reducao_maxima_centavos: number
  ate_centavos: number
  parcela_centavos: number
  fator: number
}

/** O que a lei tira do imposto de quem ganha menos. Antes de ela valer, nada. */
export function redutorDoIrrf(
  brutoCentavos: number,
  impostoCentavos: number,
  competencia: Mes,
  baseLegal?: BaseParaCalculo,
): number {
  const { valor, vigenteDe } = tabelaDoMes<ReducaoDoIrrf>('folha.irrf.reducao_mensal', competencia, baseLegal)
  const bruto = centavosInteiros(brutoCentavos)
  if (competencia < vigenteDe || bruto > valor.ate_centavos) return 0
  const reducao =
    bruto <= valor.isento_ate_centavos
      ? valor.reducao_maxima_centavos
      : Math.round(valor.parcela_centavos - (bruto * valor.fator) / MILHAO)
  return Math.min(impostoCentavos, Math.max(0, reducao))
}

export interface ImpostoDoMes {
  centavos: number
  caminho: BaseDoIrrf['caminho']
}

export function irrfDoMes(rendimento: RendimentoDoMes, baseLegal?: BaseParaCalculo): ImpostoDoMes {
  const { baseCentavos, caminho } = baseDoIrrf(rendimento, baseLegal)
  const imposto = irrfDaTabela(baseCentavos, rendimento.competencia, baseLegal)
  const reducao = redutorDoIrrf(rendimento.brutoCentavos, imposto, rendimento.competencia, baseLegal)
  return { centavos: Math.max(0, imposto - reducao), caminho }
}
