import type { BaseParaCalculo } from '@/data/base/linhas'
import { MILHAO, tabelaDoMes } from '@/data/base/tabelaDoMes'
import { type Dia, ehMes, type Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { centavosParaCsv } from '@/data/csv/csv'
import { somaDe } from '@/data/empresa/somaDe'
import { inteiroPositivo } from '@/data/texto/numeros'
import { avisoDoSalarioMinimo } from './salarioMinimo'

/** O último mês em que se conferiu que a tabela mais nova do aplicativo continuava valendo. */
const IRRF_CONFERIDA_ATE: Mes = '2026-12'

interface TabelaNaBase {
  dependente_centavos: number
  simplificado_centavos: number
  faixas: { ate_centavos: number | null; aliquota: number; deduzir_centavos: number }[]
}

export interface TabelaDoIrrf {
  vigenteDe: Dia
  dependenteCentavos: number
  simplificadoCentavos: number
  faixas: TabelaNaBase['faixas']
}

export function tabelaDoIrrf(competencia: Mes | null | undefined, baseLegal: BaseParaCalculo): TabelaDoIrrf {
  const { valor, vigenteDe } = tabelaDoMes<TabelaNaBase>('folha.irrf.tabela_mensal', competencia, baseLegal)
  return {
    vigenteDe: `${vigenteDe}-01`,
    dependenteCentavos: valor.dependente_centavos,
    simplificadoCentavos: valor.simplificado_centavos,
    faixas: valor.faixas,
  }
}

/** O imposto é o do mês em que se paga. */
export function avisoDaTabelaDoIrrf(pagamento: Mes | Dia, baseLegal: BaseParaCalculo): string | null {
  const mes = pagamento.slice(0, 7)
  if (!ehMes(mes)) return null
  const usada = tabelaDoIrrf(mes, baseLegal).vigenteDe.slice(0, 7)
  if (mes < usada)
    return `O IRRF desta folha usou a tabela de ${mesBr(usada)} — a mais antiga conferida —, mas a competência é anterior a ela. O número NÃO é o desta competência: peça ao contador a tabela vigente na época. ${avisoDoSalarioMinimo(mes, baseLegal)}`.trim()
  // Uma tabela publicada depois do aplicativo vem conferida para o ano dela.
  const conferidaAte = usada > IRRF_CONFERIDA_ATE ? `${usada.slice(0, 4)}-12` : IRRF_CONFERIDA_ATE
  return mes > conferidaAte
    ? `O IRRF desta folha está sendo calculado pela tabela de ${mesBr(usada)}, conferida como vigente até ${mesBr(conferidaAte)}, e o pagamento é de ${mes.slice(0, 4)}. Peça ao contador a tabela vigente.`
    : null
}

export interface BaseDoIrrf {
  baseCentavos: number
  caminho: 'simplificado' | 'legais'
  deducaoCentavos: number
  dependentesCentavos: number
}

/** O que depende de quem recebe, e não do que recebe: quem tem a ficha pede-o a `deducoesDaFicha`. */
export interface DeducoesDaPessoa {
  dependentes: number
  pensaoCentavos: number
}

interface RendimentoDoMes extends DeducoesDaPessoa {
  competencia?: Mes | null
  brutoCentavos: number
  inssCentavos?: number
}

/** O desconto simplificado entra sozinho quando é maior que a soma das deduções legais. */
export function baseDoIrrf({ competencia, ...rendimento }: RendimentoDoMes, baseLegal: BaseParaCalculo): BaseDoIrrf {
  const { dependenteCentavos, simplificadoCentavos } = tabelaDoIrrf(competencia, baseLegal)
  const bruto = inteiroPositivo(rendimento.brutoCentavos)
  const quantos = Math.floor(Number(rendimento.dependentes))
  const dependentes = Number.isFinite(quantos) ? Math.max(0, quantos) * dependenteCentavos : 0
  const legais = inteiroPositivo(rendimento.inssCentavos) + dependentes + inteiroPositivo(rendimento.pensaoCentavos)
  const simplificado = Math.min(simplificadoCentavos, bruto)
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

function irrfDaTabela(baseCentavos: number, competencia: Mes | null | undefined, baseLegal: BaseParaCalculo): number {
  const base = inteiroPositivo(baseCentavos)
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
function redutorDoIrrf(
  brutoCentavos: number,
  impostoCentavos: number,
  competencia: Mes | null | undefined,
  baseLegal: BaseParaCalculo,
): number {
  const { valor, vigenteDe } = tabelaDoMes<ReducaoDoIrrf>('folha.irrf.reducao_mensal', competencia, baseLegal)
  const bruto = inteiroPositivo(brutoCentavos)
  if ((competencia && competencia < vigenteDe) || bruto > valor.ate_centavos) return 0
  const reducao =
    bruto <= valor.isento_ate_centavos
      ? valor.reducao_maxima_centavos
      : Math.round(valor.parcela_centavos - (bruto * valor.fator) / MILHAO)
  return Math.min(impostoCentavos, Math.max(0, reducao))
}

export interface ImpostoDoMes {
  centavos: number
  baseCentavos: number
  caminho: BaseDoIrrf['caminho']
}

export function irrfDoMes(rendimento: RendimentoDoMes, baseLegal: BaseParaCalculo): ImpostoDoMes {
  const { baseCentavos, caminho } = baseDoIrrf(rendimento, baseLegal)
  const imposto = irrfDaTabela(baseCentavos, rendimento.competencia, baseLegal)
  const reducao = redutorDoIrrf(rendimento.brutoCentavos, imposto, rendimento.competencia, baseLegal)
  return { centavos: Math.max(0, imposto - reducao), baseCentavos, caminho }
}

/** Um salário, acerto ou complementar que a pessoa recebe no mesmo mês. */
export interface OutroPagamentoNoMes {
  rendimentosCentavos: number
  inssCentavos: number
  irrfCentavos: number
  /** Do que nele se reteve, ou noutro do mês, o que depois se devolveu à pessoa. */
  devolvidoCentavos?: number
  /** Descontada nesse pagamento. */
  pensaoCentavos?: number
  origem: string
}

const retidoEm = (outros: readonly OutroPagamentoNoMes[]) =>
  somaDe(outros, ({ irrfCentavos, devolvidoCentavos = 0 }) => irrfCentavos - devolvidoCentavos)

export interface ImpostoDoPagamento extends ImpostoDoMes {
  /** O que os outros já retiveram além do imposto do mês inteiro. */
  retidoAMaisCentavos: number
}

/** O imposto é um só no mês: mede-se sobre tudo o que se paga nele, com os dependentes e a redução contados uma vez, e cada
 * pagamento retém o que os outros ainda não retiveram. */
export function irrfDoPagamento(
  rendimento: RendimentoDoMes,
  outros: readonly OutroPagamentoNoMes[],
  baseLegal: BaseParaCalculo,
): ImpostoDoPagamento {
  const brutoDosOutros = somaDe(outros, ({ rendimentosCentavos }) => rendimentosCentavos)
  const inssDosOutros = somaDe(outros, ({ inssCentavos }) => inssCentavos)
  const retido = retidoEm(outros)
  const pensaoDosOutros = somaDe(outros, ({ pensaoCentavos = 0 }) => pensaoCentavos)
  const dosOutros = { brutoCentavos: brutoDosOutros, inssCentavos: inssDosOutros, pensaoCentavos: pensaoDosOutros }
  const semEste = baseDoIrrf({ ...rendimento, ...dosOutros }, baseLegal)
  const doMes = irrfDoMes(
    {
      ...rendimento,
      brutoCentavos: brutoDosOutros + rendimento.brutoCentavos,
      inssCentavos: inssDosOutros + (rendimento.inssCentavos ?? 0),
      pensaoCentavos: pensaoDosOutros + rendimento.pensaoCentavos,
    },
    baseLegal,
  )
  return {
    caminho: doMes.caminho,
    baseCentavos: Math.max(0, doMes.baseCentavos - semEste.baseCentavos),
    // Sem nada tributável neste pagamento, não há de onde reter o que faltou nos outros.
    centavos: rendimento.brutoCentavos > 0 ? Math.max(0, doMes.centavos - retido) : 0,
    retidoAMaisCentavos: Math.max(0, retido - doMes.centavos),
  }
}

export const fraseDoIrrfSomado = (mesDoPagamento: Mes, outros: readonly OutroPagamentoNoMes[]): string =>
  `IRRF de ${mesBr(mesDoPagamento)} (mês do pagamento), somado a: ${outros.map(({ origem }) => origem).join('; ')} — já retido R$ ${centavosParaCsv(retidoEm(outros))}`
