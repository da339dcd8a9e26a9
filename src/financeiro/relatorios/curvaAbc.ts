/*
 * Ranks customers or suppliers by value and splits them into classes A, B and C by their
 * cumulative share. The figures come from the facts behind the DRE, which are filtered, summed per
 * counterparty, sorted and classified. curvaAbc runs that chain twice, for the period and for the
 * one before it, and matches both by key to tell who rose, fell, arrived or left. For suppliers
 * without payroll, a further pass counts the payroll entries left out so that a notice can mention
 * them. Nothing is kept between calls.
 */
import type { Dia } from '@/data/calendario/dias'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import { somaDe } from '@/data/empresa/somaDe'
import { comVirgula } from '@/data/texto/numeros'
import { despesaDaFolha } from '../custoDaFolha/despesaDaFolha'
import { type DadosDoDemonstrativo, montarDemonstrativo } from '../demonstrativos/motor/montarDemonstrativo'
import { periodoDeComparacao } from '../demonstrativos/motor/periodos'
import type { FatoDoDemonstrativo, Regime } from '../demonstrativos/motor/tipos'
import { percentualSobre } from '../percentual'
import { diasDoPeriodo } from '../periodo/buscasDoPeriodo'
import { chaveDoFornecedor, type NomesDosRelatorios, nomeDoCliente, nomeDoFornecedor } from './nomes'
import type { FiltrosDosPrazos } from './recorteDosPrazos'

const CLASSES = ['A', 'B', 'C'] as const
/**
 * Percentages of the cumulative value; filters may replace either one alone.
 */
export const LIMITES_PADRAO = { limiteA: 80, limiteB: 95 }

export type ClasseAbc = (typeof CLASSES)[number]
export type Lado = 'clientes' | 'fornecedores'
type Dias = { deDia: Dia; ateDia: Dia }

export interface FiltrosDaCurva extends Omit<FiltrosDosPrazos, 'clienteId' | 'fornecedor'> {
  regime: Regime
  categoriaId?: string
  limiteA?: number
  limiteB?: number
}

export interface ItemAbc {
  chave: string
  nome: string
  valorCentavos: number
  lancamentos: number
  pct: number
  acumuladoPct: number
  classe: ClasseAbc
  /**
   * Zero when the counterparty has deductions and no counted entry.
   */
  ticketMedioCentavos: number
  /**
   * Null when the key had no facts in the previous period, which is also what makes mudanca novo.
   */
  anterior: { valorCentavos: number; classe: ClasseAbc } | null
  mudanca: 'subiu' | 'caiu' | 'igual' | 'novo'
}

export interface CurvaAbc {
  lado: Lado
  regime: Regime
  itens: ItemAbc[]
  /**
   * Includes negative values, so it can be lower than the sum of porClasse, which counts them as
   * zero.
   */
  totalCentavos: number
  porClasse: { classe: ClasseAbc; itens: number; valorCentavos: number; pct: number }[]
  /**
   * Those with a positive value in the previous period and no facts at all in this one; the value
   * and class are the old ones.
   */
  sairam: Pick<ItemAbc, 'chave' | 'nome' | 'valorCentavos' | 'classe'>[]
  limiteA: number
  limiteB: number
  periodo: Dias
  periodoAnterior: Dias
  avisos: string[]
}

interface Soma {
  valor: number
  lancamentos: number
  nome: string
}

/**
 * Forecasts stay out on both sides. Customers take operating revenue and its deductions; suppliers
 * take the category lines. The category filter has no effect on customers.
 */
function entraNaCurva(fato: FatoDoDemonstrativo, lado: Lado, categoriaId?: string): boolean {
  if (fato.previsto) return false
  if (lado === 'clientes')
    return ['fatura', 'evento'].includes(fato.origem) && ['receita-operacional', 'deducao'].includes(fato.grupo)
  return (
    ['despesa', 'evento'].includes(fato.origem) &&
    fato.linhaId.startsWith('cat:') &&
    (!categoriaId || fato.categoriaId === categoriaId)
  )
}

function somarParaAbc(fatos: readonly FatoDoDemonstrativo[], lado: Lado, categoriaId?: string) {
  const [somas, contados] = [new Map<string, Soma>(), new Set<string>()]
  for (const fato of fatos) {
    if (!entraNaCurva(fato, lado, categoriaId)) continue
    // Revenue with no customer is gathered under the empty key instead of being dropped, so the
    // total still holds it.
    const chave = lado === 'clientes' ? (fato.clienteId ?? '') : chaveDoFornecedor(fato)
    const soma = somas.get(chave) ?? { valor: 0, lancamentos: 0, nome: '' }
    // Stored before it is filled in: the lines below change this same object, and the continue
    // would otherwise lose a new entry.
    somas.set(chave, soma)
    soma.nome ||= fato.fornecedorNome ?? ''
    // Deductions lower the value without counting as an entry: revenue of 1000 and a deduction of
    // 100 give 900 in one entry, so the average ticket is 900.
    if (fato.grupo === 'deducao') {
      soma.valor -= fato.valorCentavos
      continue
    }
    soma.valor += fato.valorCentavos
    // A document can bring several facts and is counted once, for the first key it appears under.
    if (!contados.has(fato.docId)) soma.lancamentos++
    contados.add(fato.docId)
  }
  return somas
}

/** O `total` é só dos valores positivos: é sobre ele que se tiram as porcentagens. */
export function classificarAbc(mapa: ReadonlyMap<string, Soma>, limiteA: number, limiteB: number) {
  // Equal values are ordered by key, so the same data always gives the same ranking and classes.
  const grupos = [...mapa].sort(([a, deA], [b, deB]) => deB.valor - deA.valor || (a < b ? -1 : 1))
  const total = somaDe(grupos, ([, { valor }]) => Math.max(0, valor))
  let acumulado = 0
  const itens = grupos.map(([chave, { valor, lancamentos, nome }]) => {
    // The class depends on the share accumulated before the item, so the one that crosses a limit
    // stays in the upper class. With 70, 20 and 10 and limits 80 and 95, the second starts at 70
    // and is A, the third starts at 90 and is B. Multiplying instead of dividing avoids a division
    // by a zero total.
    const comecaAntesDe = (limite: number) => valor > 0 && acumulado * 100 < limite * total
    const classe: ClasseAbc = comecaAntesDe(limiteA) ? 'A' : comecaAntesDe(limiteB) ? 'B' : 'C'
    // Must come after the class is chosen, as comecaAntesDe reads the running value. Negatives add
    // nothing, so the cumulative share never goes down.
    acumulado += Math.max(0, valor)
    return {
      chave,
      nome,
      valorCentavos: valor,
      lancamentos,
      classe,
      pct: percentualSobre(Math.max(0, valor), total) ?? 0,
      acumuladoPct: percentualSobre(acumulado, total) ?? 0,
      ticketMedioCentavos: lancamentos ? Math.round(valor / lancamentos) : 0,
    }
  })
  return { itens, total }
}

type Registros = Pick<DadosDoDemonstrativo, 'faturas' | 'despesas' | 'contratos' | 'postos' | 'categorias'>

/** Os lançamentos da própria DRE: a curva não tem como contar outra coisa. */
function lerADre({ deDia, ateDia }: Dias, filtros: FiltrosDaCurva, registros: Registros) {
  const { postoId, centroCustoId, empresaId, regime, hoje = diaDeHoje() } = filtros
  const { linhas, avisos } = montarDemonstrativo(
    'dre',
    {
      de: deDia,
      ate: ateDia,
      empresaId,
      regime,
      eixo: 'tempo',
      passo: 'periodo',
      comparar: '',
      escopo: postoId ? 'posto' : centroCustoId ? 'setor' : 'todos',
      escopoId: postoId || centroCustoId || '',
      conta: '',
      modo: 'realizado',
      previstas: false,
      atraso: false,
    },
    [],
    hoje,
    { ...registros, contas: [], pontos: [], transferencias: [] },
  )
  // Reads the facts from the first cell of the group rows, the statement having been asked for as
  // a single period with no comparison; a group without facts gives nothing.
  return { avisos, fatos: linhas.flatMap(({ tipo, celulas }) => (tipo === 'grupo' && celulas[0]?.fatos) || []) }
}

/** Só os que entrariam nesta curva: os registros trazem também o período anterior e as outras empresas. */
function lancamentosDaFolha(periodo: Dias, filtros: FiltrosDaCurva, registros: Registros): number {
  // Goes through the same statement and the same category filter as the curve, so the number in
  // the notice matches what including payroll would add.
  const { fatos } = lerADre(periodo, filtros, { ...registros, despesas: registros.despesas.filter(despesaDaFolha) })
  return somaDe([...somarParaAbc(fatos, 'fornecedores', filtros.categoriaId).values()], soma => soma.lancamentos)
}

function mudancaDe(classe: ClasseAbc, antes?: ClasseAbc): ItemAbc['mudanca'] {
  if (!antes) return 'novo'
  // Classes compare as letters, and the smaller letter is the better class: from B to A is subiu.
  return classe === antes ? 'igual' : classe < antes ? 'subiu' : 'caiu'
}

/**
 * Each notice that does not apply is a false, zero or empty value, and the final flatMap drops it;
 * zero payroll entries therefore show no notice.
 */
function avisosDaCurva(curva: Omit<CurvaAbc, 'avisos'>, { centroCustoId }: FiltrosDaCurva, daFolha: number): string[] {
  const [a, b] = [curva.limiteA, curva.limiteB].map(limite => comVirgula(limite))
  return [
    daFolha &&
      `${daFolha} lançamento(s) da folha (salário, férias, rescisão) ficaram de fora: o "fornecedor" deles é a própria equipe. Ligue "incluir a folha" para ver com eles.`,
    curva.lado === 'clientes' && centroCustoId && 'Setor interno não tem receita: para clientes, recorte por posto.',
    curva.itens.some(({ valorCentavos }) => valorCentavos <= 0) &&
      'Quem ficou com valor zero ou negativo (mais crédito que faturamento) vai para o fim, na classe C.',
    `Classes: A até ${a}% do acumulado, B até ${b}%, C o resto (o item que cruza a linha fica na classe de cima).`,
  ].flatMap(aviso => aviso || [])
}

export function curvaAbc(
  { lado, filtros, ...registros }: Registros & { lado: Lado; filtros: FiltrosDaCurva },
  nomes: NomesDosRelatorios,
): CurvaAbc {
  const limiteA = filtros.limiteA ?? LIMITES_PADRAO.limiteA
  // B can't end before A. With limiteA at 97 and no limiteB, both become 97 and class B is left
  // empty.
  const limiteB = Math.max(limiteA, filtros.limiteB ?? LIMITES_PADRAO.limiteB)
  // Payroll matters on the supplier side alone, since there the staff themselves would appear as
  // suppliers.
  const semFolha = lado === 'fornecedores' && !filtros.incluirFolha
  const despesas = semFolha ? registros.despesas.filter(despesa => !despesaDaFolha(despesa)) : registros.despesas
  const { de, ate } = diasDoPeriodo(filtros)
  const periodo = { deDia: de, ateDia: ate }
  const periodoAnterior = periodoDeComparacao(de, ate, 'anterior')

  function classificar(dias: Dias) {
    const { fatos, avisos } = lerADre(dias, filtros, { ...registros, despesas })
    const { itens, total } = classificarAbc(somarParaAbc(fatos, lado, filtros.categoriaId), limiteA, limiteB)
    const nomeDe = (chave: string, fornecedorNome: string) =>
      lado === 'clientes' ? nomeDoCliente(nomes, chave) : nomeDoFornecedor(nomes, chave, { fornecedorNome })
    // A Map keeps insertion order, so reading its values later still gives the ranking from
    // highest to lowest.
    const porChave = new Map(itens.map(item => [item.chave, { ...item, nome: nomeDe(item.chave, item.nome) }]))
    return { porChave, total, avisos }
  }
  const agora = classificar(periodo)
  // Uses the same limits and filters as the current period; otherwise a change of class could come
  // from the settings and not from the values.
  const antes = classificar(periodoAnterior)

  const itens = [...agora.porChave.values()].map((item): ItemAbc => {
    const era = antes.porChave.get(item.chave)
    const anterior = era ? { valorCentavos: era.valorCentavos, classe: era.classe } : null
    return { ...item, anterior, mudanca: mudancaDe(item.classe, era?.classe) }
  })
  const curva = {
    lado,
    regime: filtros.regime,
    itens,
    limiteA,
    limiteB,
    periodo,
    periodoAnterior,
    totalCentavos: somaDe(itens, ({ valorCentavos }) => valorCentavos),
    porClasse: CLASSES.map(classe => {
      const dela = itens.filter(item => item.classe === classe)
      // Negatives count as zero here, as in the total used for the percentage, so the shares of
      // the classes remain consistent with it.
      const valorCentavos = somaDe(dela, item => Math.max(0, item.valorCentavos))
      return { classe, itens: dela.length, valorCentavos, pct: percentualSobre(valorCentavos, agora.total) ?? 0 }
    }),
    sairam: [...antes.porChave.values()]
      .filter(({ chave, valorCentavos }) => valorCentavos > 0 && !agora.porChave.has(chave))
      .map(({ chave, nome, valorCentavos, classe }) => ({ chave, nome, valorCentavos, classe })),
  }
  // Takes registros as received: the despesas above have already lost the payroll and would count
  // zero.
  const proprios = avisosDaCurva(curva, filtros, semFolha ? lancamentosDaFolha(periodo, filtros, registros) : 0)
  // Notices of the previous period are left out, and repeated texts appear once.
  return { ...curva, avisos: [...new Set([...agora.avisos, ...proprios])] }
}
