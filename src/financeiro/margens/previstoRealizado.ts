/*
 * Sets what a contract was to leave in one month, its value less the promised cost, against what
 * it left, its invoices less the cost of its postos. confrontoPrevistoRealizado gathers the
 * month's movement, reads contracts and postos as they were at its end and gives each contract a
 * row of numbers, missing data and explanations; leituraPrevistoRealizado then puts a row into one
 * sentence. Null means "not known" all the way through and is kept apart from zero: a row whose
 * margin difference is null is not comparable.
 */
import type { Mes } from '@/data/calendario/dias'
import { quantidadeComNome } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import { faturaEmitidaOuPaga } from '@/data/empresa/faturas'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { percentualEmTexto } from '@/data/texto/numeros'
import { textoDoProRata, valorDoMesDoContrato } from '@/faturamento/contratos/valorDoMes'
import type { Contrato, Fatura } from '@/faturamento/tipos'
import { creditosDaFatura } from '../demonstrativos/dinheiroDosTitulos'
import { percentualSobre } from '../percentual'
import { abriramOuFecharam } from './abertosNoMes'
import {
  type PedidoDosContratos,
  type PromessaDaPlanilha,
  promessasPorContrato,
  somasDosContratos,
} from './margemPorContrato'
import { contratoVigenteNaCompetencia, valorMensalNaCompetencia } from './mesDoContrato'
import { movimentoDoPeriodo, noFimDoPeriodo } from './movimentoDoPeriodo'

export interface DadoQueFalta {
  chave: string
  texto: string
  acao: string
}

export interface LinhaDoConfronto {
  contratoId: string
  numero: string
  clienteId: string
  competencia: Mes
  receitaPrevistaCentavos: number | null
  receitaFaturadaCentavos: number
  receitaDiferencaCentavos: number | null
  abatimentoCreditoCentavos: number
  /**
   * Enters no margin here: the promised margin starts from the contract's value for the month, not
   * from this price.
   */
  precoDaFormacaoCentavos: number | null
  custoPrevistoCentavos: number | null
  custoRealizadoCentavos: number | null
  folhaRealizadaCentavos: number
  margemPrevistaCentavos: number | null
  margemRealizadaCentavos: number | null
  margemDiferencaCentavos: number | null
  margemPrevistaPct: number | null
  margemRealizadaPct: number | null
  comparavel: boolean
  faltando: DadoQueFalta[]
  explicacoes: string[]
}

type Numeros = Omit<LinhaDoConfronto, 'comparavel' | 'faltando' | 'explicacoes'>
type Realizado = Record<'receitaCentavos' | 'custoDiretoCentavos' | 'custoDeFolhaCentavos' | 'lancamentos', number>

/**
 * One unknown side makes the difference unknown, so a missing cost is not read as a cost of zero.
 */
const menos = (a: number | null, b: number | null) => (a === null || b === null ? null : a - b)

const percentual = (margem: number | null, receita: number | null) =>
  margem === null ? null : percentualSobre(margem, receita ?? 0)

/**
 * Goes by the month of the credit and not of the invoice, which is why it is given all the
 * invoices of the request and not just those of the month: a March credit on a January invoice
 * counts in March.
 */
function creditosDoMes(faturas: readonly Fatura[], mes: Mes) {
  const porContrato = new Map<string | undefined, number>()
  for (const fatura of faturas) {
    // Quase nenhuma tem notas de crédito.
    if (!fatura.notasCredito || !faturaEmitidaOuPaga(fatura)) continue
    for (const credito of creditosDaFatura(fatura))
      if (credito.mes === mes)
        porContrato.set(fatura.contratoId, (porContrato.get(fatura.contratoId) ?? 0) + credito.centavos)
  }
  return porContrato
}

function numerosDoMes(contrato: Contrato, competencia: Mes, realizado?: Realizado, promessa?: PromessaDaPlanilha) {
  const vigente = contratoVigenteNaCompetencia(contrato, competencia)
  // A value of zero becomes null like an absent one, as does a month outside the term, so neither
  // is compared as a promise of nothing.
  const prevista = (vigente && valorMensalNaCompetencia(contrato, competencia).valorCentavos) || null
  const faturada = realizado?.receitaCentavos ?? 0
  const custoPrevisto = promessa?.custoMensalCentavos ?? null
  // Looks at the number of entries, not at the cents: with none, the cost is unknown, and a
  // contract billed at 10,000 does not show a margin of 10,000.
  const custoRealizado = realizado?.lancamentos ? realizado.custoDiretoCentavos : null
  const margemPrevista = menos(prevista, custoPrevisto)
  // With nothing billed there is no realized margin, instead of a loss the size of the cost. With
  // 10,000 expected and billed, 9,500 spent and 8,750 promised, it is 500 against 1,250, a
  // difference of −750.
  const margemRealizada = menos(faturada || null, custoRealizado)
  return {
    contratoId: contrato.id,
    numero: contrato.numero ?? '',
    clienteId: contrato.clienteId,
    competencia,
    receitaPrevistaCentavos: prevista,
    receitaFaturadaCentavos: faturada,
    receitaDiferencaCentavos: menos(faturada, prevista),
    precoDaFormacaoCentavos: promessa?.precoMensalCentavos ?? null,
    custoPrevistoCentavos: custoPrevisto,
    custoRealizadoCentavos: custoRealizado,
    folhaRealizadaCentavos: realizado?.custoDeFolhaCentavos ?? 0,
    margemPrevistaCentavos: margemPrevista,
    margemRealizadaCentavos: margemRealizada,
    margemDiferencaCentavos: menos(margemRealizada, margemPrevista),
    margemPrevistaPct: percentual(margemPrevista, prevista),
    margemRealizadaPct: percentual(margemRealizada, faturada),
  }
}

const suspenso = ({ status }: Contrato) => status === 'Suspenso'

/** Um pedaço do mês, ou dos postos, contra a promessa inteira não é comparação. */
const SO_UM_PEDACO: readonly string[] = ['mes-parcial', 'planilha-parcial']

function oQueFalta(
  contrato: Contrato,
  numeros: Numeros,
  postosAMeio: readonly string[],
  postosSemPlanilha = 0,
): DadoQueFalta[] {
  const vigente = contratoVigenteNaCompetencia(contrato, numeros.competencia)
  const { proRata } = valorDoMesDoContrato(contrato, numeros.competencia)
  // Order matters: the reading shows only the first item that applies, so the term and the partial
  // month come ahead of the gaps they may explain. Every text is built before the filter runs,
  // hence the proRata guard inside one of them.
  const faltas: [falta: boolean, chave: string, texto: string, acao: string][] = [
    [!vigente, 'fora-de-vigencia', 'O mês está fora da vigência do contrato.', 'Confira a vigência, em Contratos.'],
    [
      !!proRata,
      'mes-parcial',
      `O mês não é inteiro: ${proRata && textoDoProRata(proRata)}.`,
      'Compare num mês que o contrato cubra todo.',
    ],
    [
      !proRata && postosAMeio.length > 0,
      'mes-parcial',
      `O mês não é inteiro: ${postosAMeio.join(', ')}.`,
      'Compare num mês em que os postos do contrato não mudem.',
    ],
    [
      vigente && numeros.receitaPrevistaCentavos === null,
      'sem-valor',
      'O contrato está sem valor mensal.',
      'Informe o valor, em Contratos.',
    ],
    [
      numeros.custoPrevistoCentavos === null,
      'sem-planilha',
      'O contrato não tem formação de preço com o custo prometido.',
      'Sem ela, só se vê o realizado.',
    ],
    [
      postosSemPlanilha > 0,
      'planilha-parcial',
      `O custo prometido não conta ${quantidadeComNome(postosSemPlanilha, 'posto', 'postos')} sem planilha de custo.`,
      'Faça a planilha de cada posto, em Planilha de custo.',
    ],
    [
      !numeros.receitaFaturadaCentavos,
      suspenso(contrato) ? 'suspenso' : 'sem-fatura',
      'Nenhuma fatura emitida no mês.',
      suspenso(contrato) ? 'O contrato está suspenso.' : 'Emita a fatura do contrato.',
    ],
    [
      numeros.custoRealizadoCentavos === null,
      'sem-custo',
      'Nenhum custo lançado nos postos do contrato.',
      'Lance a folha e as despesas com o posto, e ligue o posto ao contrato.',
    ],
    [
      numeros.custoRealizadoCentavos !== null && !numeros.folhaRealizadaCentavos,
      'sem-folha',
      'O custo do mês ainda não tem a folha.',
      'Feche a folha e lance-a no Contas a Pagar.',
    ],
  ]
  return faltas.flatMap(([falta, chave, texto, acao]) => (falta ? { chave, texto, acao } : []))
}

/**
 * The sign goes into the word: −750 reads as R$ 7,50 abaixo. Zero would read as acima, so callers
 * deal with it first.
 */
const desvio = (centavos: number) => `${formatarCentavos(Math.abs(centavos))} ${centavos < 0 ? 'abaixo' : 'acima'}`

/**
 * Zero and null both drop their sentence. The one on revenue also needs something billed, or the
 * whole value of the contract would be told as a deviation beside the notice of the missing
 * invoice.
 */
function explicar({ receitaDiferencaCentavos: receita, abatimentoCreditoCentavos: credito, ...numeros }: Numeros) {
  const custo = menos(numeros.custoRealizadoCentavos, numeros.custoPrevistoCentavos)
  return [
    receita && numeros.receitaFaturadaCentavos && `O faturado ficou ${desvio(receita)} do valor do contrato.`,
    custo && `O custo ficou ${desvio(custo)} do prometido.`,
    credito && `Houve ${formatarCentavos(credito)} em notas de crédito, que esta margem não desconta.`,
  ].flatMap(frase => frase || [])
}

export function confrontoPrevistoRealizado({
  competencia,
  ...pedido
}: Omit<PedidoDosContratos, 'de' | 'ate'> & { competencia: Mes }): { linhas: LinhaDoConfronto[]; avisos: string[] } {
  const movimento = movimentoDoPeriodo({ ...pedido, de: competencia, ate: competencia })
  // The sums and the rows both use this list, so client and company are those of the month and not
  // the current ones.
  const contratos = noFimDoPeriodo(pedido.contratos, competencia)
  const { somas, custoSemContratoCentavos, postosSemContrato } = somasDosContratos(contratos, movimento)
  const postosDe = agruparPor(noFimDoPeriodo(pedido.postos, competencia), ({ contratoId }) => contratoId ?? '')
  const promessas = promessasPorContrato(pedido.planilhas)
  const creditos = creditosDoMes(pedido.faturas, competencia)
  // Decides which contracts appear with no movement at all. A closed one needs an end date to show
  // that it still covered the month; without it, only an invoice or a cost brings it in.
  const estavaValendo = (contrato: Contrato) =>
    !suspenso(contrato) &&
    passaNaEmpresa(contrato.empresaId, pedido.empresaId) &&
    contratoVigenteNaCompetencia(contrato, competencia) &&
    (contrato.status !== 'Encerrado' || !!contrato.vigenciaFim)
  // A suspended or expired contract still gets a row if it has sums. Comparable rows come first,
  // the worst shortfall on top; the others follow by realized margin, lowest first, those without
  // one counting as 100%.
  const linhas = contratos
    .filter(contrato => somas.has(contrato.id) || estavaValendo(contrato))
    .map(contrato => {
      const promessa = promessas.get(contrato.id)
      const numeros = {
        abatimentoCreditoCentavos: creditos.get(contrato.id) ?? 0,
        ...numerosDoMes(contrato, competencia, somas.get(contrato.id), promessa),
      }
      const postosAMeio = abriramOuFecharam(postosDe.get(contrato.id) ?? [], competencia)
      const faltando = oQueFalta(contrato, numeros, postosAMeio, promessa?.postosSemPlanilha)
      // These gaps must cancel the difference by hand, since the numbers exist but cover different
      // extents. A missing value, cost or invoice has already made it null.
      const parcial = faltando.some(({ chave }) => SO_UM_PEDACO.includes(chave))
      const margemDiferencaCentavos = parcial ? null : numeros.margemDiferencaCentavos
      const comparavel = margemDiferencaCentavos !== null
      // The difference goes last to replace the one inside numeros; placed ahead of the spread, a
      // partial month would show its difference again.
      return { comparavel, faltando, explicacoes: explicar(numeros), ...numeros, margemDiferencaCentavos }
    })
    .sort(
      (a, b) =>
        Number(b.comparavel) - Number(a.comparavel) ||
        (a.margemDiferencaCentavos ?? 0) - (b.margemDiferencaCentavos ?? 0) ||
        (a.margemRealizadaPct ?? 100) - (b.margemRealizadaPct ?? 100),
    )
  const aviso = `${formatarCentavos(custoSemContratoCentavos)} de custo ficaram de fora, por serem de postos sem contrato: ${postosSemContrato.join(', ')}.`
  return { linhas, avisos: [...movimento.avisos, ...(postosSemContrato.length ? [aviso] : [])] }
}

export function leituraPrevistoRealizado(linha: LinhaDoConfronto): string {
  const { margemDiferencaCentavos: diferenca, margemPrevistaPct: prevista, margemRealizadaPct: realizada } = linha
  if (!linha.comparavel) return linha.faltando[0]?.texto ?? 'Sem dado suficiente para comparar.'
  // Only zero gets here, because a comparable row has a difference that is not null.
  if (!diferenca) return 'Entregou exatamente o que a formação de preço prometia.'
  const percentuais =
    prevista === null || realizada === null ? '' : ` (${percentualEmTexto(prevista)} → ${percentualEmTexto(realizada)})`
  return `Margem ${desvio(diferenca)} do prometido${percentuais}.`
}
