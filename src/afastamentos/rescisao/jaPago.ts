import { type Dia, ehDiaIso, type Mes, somarMeses } from '@/data/calendario/dias'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { somaDe } from '@/data/empresa/somaDe'
import { emLista, pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { somaDosItens } from '@/folha/calculo/resultado'
import type { LancamentoAplicado, ResultadoDaFolha } from '@/folha/calculo/tipos'
import {
  adiantadoDoDecimoPorPessoa,
  type DecimoFechado,
  parcelasFechadas,
  recebidoPelaParcela,
} from '@/folha/decimo/decimoFechado'
import type { FolhaComplementar } from '@/folha/diferencas/tipos'
import type { FolhaFechada } from '@/folha/folhaFechada'
import type { NaturezaDoLancamento } from '@/folha/lancamentos/naturezas'
import { numero, resultadosFechados } from '@/folha/rescisao/mesDaSaida'
import {
  contasDaRescisao,
  deixouDeValer,
  pagoEmTermosSemEfeito,
  type Rescisao,
  saiuDinheiro,
  situacaoDaContaDaRescisao,
} from '@/folha/rescisao/rescisaoConfirmada'
import { restosDasCanceladas } from '../ferias/pagoPelasCanceladas'
import type { Ferias } from '../tipos'
import { mesesDaMedia } from './mediaPeloPonto'

/** Acima disto num mês só, é mais provável um erro de digitação do que horas trabalhadas. */
const LIMITE_DE_VARIAVEIS_EM_REMUNERACOES = 3

const DAS_HORAS: ReadonlySet<string> = new Set<NaturezaDoLancamento>(['horaExtraAnterior', 'noturnoAnterior'])

interface PedidoDaMedia {
  desligamento: Dia
  admissao?: Dia
  remuneracaoCentavos: number
  /** Os que um afastamento tomou inteiros: a média é do que se ganha a trabalhar. */
  semTrabalho?: readonly Mes[]
  fechadas: readonly FolhaFechada[]
  /** As que valem, só com as linhas da pessoa: a diferença é do mês que acertam. */
  complementares: readonly FolhaComplementar[]
  funcionarioId: string
  /** Os do mês da saída: o próprio termo pode levar uma diferença de horas de um dos meses da média. */
  noMesDaSaida?: readonly LancamentoAplicado[]
  /** O de um mês que outro sistema pagou; nulo, se nem as batidas dele estão aqui. */
  peloPonto?: (mes: Mes) => number | null
}

const linhasAParteDe = ({ complementares }: PedidoDaMedia, mes: Mes) =>
  complementares.filter(({ competencia }) => competencia === mes).flatMap(({ linhas }) => linhas)

/** O mês reaberto também se pagou aqui: espera que o fechem de novo. */
const folhaPagou = ({ fechadas, funcionarioId }: PedidoDaMedia, mes: Mes): boolean =>
  fechadas.some(
    ({ competencia, linhas }) => competencia === mes && linhas.some(linha => linha.funcionarioId === funcionarioId),
  )

/** Os meses em que aqui nada se pagou, pelas batidas de lá. */
function mesesPeloPonto(pedido: PedidoDaMedia, meses: readonly Mes[]): Map<Mes, number> {
  const semFolha = meses.filter(mes => !folhaPagou(pedido, mes) && !linhasAParteDe(pedido, mes).length)
  return new Map(
    semFolha.flatMap(mes => {
      const centavos = pedido.peloPonto?.(mes) ?? null
      return centavos === null ? [] : [[mes, centavos]]
    }),
  )
}

function variaveisDoMes(
  pedido: PedidoDaMedia,
  competencia: Mes,
  { primeiro, peloPonto }: { primeiro: Mes; peloPonto: ReadonlyMap<Mes, number> },
) {
  const resultados = resultadosFechados(pedido.fechadas, pedido.funcionarioId, competencia)
  // A diferença de um mês que se conta pelas batidas já está nelas, e a de um mês de antes destes não é deles.
  const contaAqui = (mes: Mes | null) => !mes || (mes >= primeiro && !peloPonto.has(mes))
  const lancado = (r: ResultadoDaFolha, qual: NaturezaDoLancamento) =>
    somaDosItens(r, ({ natureza, referencia }) => natureza === qual && contaAqui(referencia))
  const noTermo = (qual: NaturezaDoLancamento) =>
    somaDe(pedido.noMesDaSaida ?? [], ({ natureza, referencia, pedidoCentavos }) =>
      natureza === qual && referencia === competencia ? pedidoCentavos : 0,
    )
  const aParte = linhasAParteDe(pedido, competencia).flatMap(({ verbas }) => verbas)
  const somar = (campo: 'horaExtra' | 'adicionalNoturno', mais: NaturezaDoLancamento, menos: NaturezaDoLancamento) =>
    Math.max(
      0,
      somaDe(resultados, r => numero(r[campo]) + lancado(r, mais) - lancado(r, menos)) +
        somaDe(aParte, ({ natureza, valorCentavos }) => (natureza === mais ? valorCentavos : 0)) +
        noTermo(mais) -
        noTermo(menos),
    )
  return {
    competencia,
    fechado: resultados.length > 0,
    reaberto: !resultados.length && folhaPagou(pedido, competencia),
    peloPonto: peloPonto.has(competencia),
    centavos:
      peloPonto.get(competencia) ??
      somar('horaExtra', 'horaExtraAnterior', 'estornoHoraExtraAnterior') +
        somar('adicionalNoturno', 'noturnoAnterior', 'estornoNoturnoAnterior'),
  }
}

const listaDeMeses = (meses: readonly Mes[]): string =>
  meses.length <= 4 ? meses.map(mesBr).join(', ') : `entre ${mesBr(meses[0])} e ${mesBr(meses.at(-1))}`

interface Ressalvas {
  semTrabalho: readonly Mes[]
  semFechamento: readonly Mes[]
  /** Dos sem fechamento, os que se pagaram aqui e esperam que os fechem de novo. */
  reabertos: readonly Mes[]
  foraDoTeto: readonly Mes[]
  peloPonto: readonly Mes[]
}

function ressalvasDaMedia({ semTrabalho, semFechamento, reabertos, foraDoTeto, peloPonto }: Ressalvas): string {
  const deFora = semFechamento.filter(mes => !reabertos.includes(mes))
  const [abertos, lidos] = [deFora.length, peloPonto.length]
  const fora = foraDoTeto.map(mesBr)
  const afastada = semTrabalho.length
  return [
    afastada > 0 &&
      ` ${pluralizar(afastada, 'mês', 'meses')} de afastamento não ${afastada === 1 ? 'conta' : 'contam'}.`,
    lidos > 0 &&
      ` ${pluralizar(lidos, 'mês', 'meses')} sem folha fechada neste sistema (${listaDeMeses(peloPonto)}) ${lidos === 1 ? 'conta' : 'contam'} pelas batidas.`,
    abertos > 0 &&
      ` ${pluralizar(abertos, 'mês', 'meses')} sem folha fechada neste sistema (${listaDeMeses(deFora)}) ${abertos === 1 ? 'conta' : 'contam'} zero — se a pessoa recebia variáveis no sistema anterior, a média está baixa. Importe as batidas ${abertos === 1 ? 'desse mês' : 'desses meses'}.`,
    fora.length > 0 &&
      ` ATENÇÃO: ${fora.join(', ')} ${fora.length === 1 ? 'tem' : 'têm'} hora extra + noturno acima de ${LIMITE_DE_VARIAVEIS_EM_REMUNERACOES} remunerações — valor fora do normal, deixado FORA da média até alguém conferir a folha fechada.`,
    reabertos.length > 0 &&
      ` ${emLista(reabertos.map(mesBr))} ${reabertos.length === 1 ? 'está reaberto e conta' : 'estão reabertos e contam'} zero: feche a folha de novo antes do acerto.`,
  ]
    .filter(Boolean)
    .join('')
}

/** Só as pessoas sabem se o dinheiro voltou: o termo não o tira sozinho. */
export const avisosDasFeriasCanceladas = (ferias: readonly Ferias[]): string[] =>
  restosDasCanceladas(ferias).map(
    ({ canceladas, restaCentavos }) =>
      `As férias de ${diaBr(canceladas.inicio)}, canceladas, tinham um pagamento registrado, e restam ${formatarCentavos(restaCentavos)}. Se esse dinheiro ficou com a pessoa, lance-o como desconto avulso no mês da saída.`,
  )

const SEM_MEDIA = { mediaCentavos: 0, divisor: 0, meses: [], semFechamento: [], foraDoTeto: [] }

/** Dos doze meses antes da saída, ou dos que houve. */
export function mediaDeVariaveisNaRescisao(pedido: PedidoDaMedia) {
  const { desligamento, admissao = '', remuneracaoCentavos, semTrabalho = [] } = pedido
  if (!ehDiaIso(desligamento)) return { ...SEM_MEDIA, explicacao: 'Sem a data de saída não há período para a média.' }
  const competencias = mesesDaMedia(desligamento, admissao)
  const [primeiro, ultimo] = [competencias[0], competencias.at(-1)]
  if (!primeiro || !ultimo)
    return { ...SEM_MEDIA, explicacao: 'A pessoa entrou no próprio mês da saída: não há meses fechados para a média.' }

  const divisor = competencias.filter(mes => !semTrabalho.includes(mes)).length
  if (!divisor) return { ...SEM_MEDIA, explicacao: 'A pessoa esteve afastada em todos os meses da média.' }

  const daMedia = { primeiro, peloPonto: mesesPeloPonto(pedido, competencias) }
  const meses = competencias.map(mes => variaveisDoMes(pedido, mes, daMedia))
  const quais = (serve: (mes: (typeof meses)[number]) => boolean) =>
    meses.flatMap(mes => (serve(mes) ? mes.competencia : []))
  const teto = remuneracaoCentavos * LIMITE_DE_VARIAVEIS_EM_REMUNERACOES
  const foraDoTeto = quais(({ centavos }) => teto > 0 && centavos > teto)
  const semFechamento = quais(
    ({ competencia, fechado, peloPonto }) => !fechado && !peloPonto && !semTrabalho.includes(competencia),
  )
  const reabertos = quais(({ reaberto }) => reaberto)
  const peloPonto = quais(mes => mes.peloPonto)
  const total = somaDe(meses, mes => (foraDoTeto.includes(mes.competencia) ? 0 : mes.centavos))
  const mediaCentavos = Math.round(total / divisor)
  const comComplementar = pedido.complementares.some(
    ({ competencia, linhas }) =>
      primeiro <= competencia &&
      competencia <= ultimo &&
      linhas.some(({ verbas }) => verbas.some(({ natureza }) => DAS_HORAS.has(natureza))),
  )
  const explicacao = `Hora extra e adicional noturno pagos nas folhas fechadas de ${mesBr(primeiro)} a ${mesBr(ultimo)}: ${formatarCentavos(total)} ÷ ${pluralizar(divisor, 'mês', 'meses')} = ${formatarCentavos(mediaCentavos)} por mês.${ressalvasDaMedia({ semTrabalho, semFechamento, reabertos, foraDoTeto, peloPonto })}${comComplementar ? ' Contam também as pagas em folha complementar.' : ''}`
  return { mediaCentavos, divisor, meses, semFechamento, foraDoTeto, explicacao }
}

interface PedidoDoDecimo {
  desligamento: Dia
  decimos: readonly DecimoFechado[]
  ferias: readonly Ferias[]
  funcionarioId: string
}

export function decimoJaPagoNoAno({ desligamento, decimos, ferias, funcionarioId }: PedidoDoDecimo) {
  const ano = ehDiaIso(desligamento) ? Number(desligamento.slice(0, 4)) : 0
  const { totalCentavos: centavos = 0, deFeriasCentavos = 0 } =
    adiantadoDoDecimoPorPessoa(ano, decimos, ferias).get(funcionarioId) ?? {}
  const daPrimeiraParcelaCentavos = centavos - deFeriasCentavos
  const noCompleto = parcelasFechadas(decimos, ano, 'anual').flatMap(({ linhas }) =>
    linhas.filter(linha => linha.funcionarioId === funcionarioId),
  )
  const anualJaFechado = noCompleto.some(({ jaTinhaSaido }) => !jaTinhaSaido)
  const doCompletoCentavos = somaDe(noCompleto, linha => (linha.jaTinhaSaido ? recebidoPelaParcela('anual', linha) : 0))
  const partes = [
    daPrimeiraParcelaCentavos > 0 && `${formatarCentavos(daPrimeiraParcelaCentavos)} da 1ª parcela fechada de ${ano}`,
    deFeriasCentavos > 0 && `${formatarCentavos(deFeriasCentavos)} adiantados nas férias de ${ano}`,
    doCompletoCentavos > 0 &&
      `${formatarCentavos(doCompletoCentavos)} do 13º completo de ${ano}, fechado de novo sem esta pessoa`,
  ].filter(Boolean)
  const frases = [
    partes.length > 0 && `13º já pago no ano: ${partes.join(' + ')}.`,
    anualJaFechado &&
      `O 13º COMPLETO de ${ano} já foi fechado com esta pessoa: o termo não pode pagar o 13º de ${ano} de novo — confira com o contador antes de imprimir.`,
  ]
  const explicacao = frases.filter(Boolean).join(' ')
  return { centavos, daPrimeiraParcelaCentavos, deFeriasCentavos, anualJaFechado, doCompletoCentavos, explicacao }
}

/** Com a pessoa de volta, os dias que o termo lhe pagou voltam a ser dela: diz-se a quem lança as primeiras férias depois disso. */
export const feriasPagasEmTermoSemEfeito = (
  rescisoes: readonly Rescisao[],
  { admissao = '' }: { admissao?: Dia },
  ferias: readonly Pick<Ferias, 'status' | 'inicio'>[],
): string[] =>
  pagoEmTermosSemEfeito(rescisoes, 'ferias').flatMap(({ dtDeslig, valor }) => {
    const jaTirou = ferias.some(({ status, inicio }) => status !== 'Cancelada' && inicio > dtDeslig)
    return dtDeslig >= admissao && !jaTirou
      ? `O termo de ${diaBr(dtDeslig)}, que deixou de valer, já pagou ${valor} de férias: antes de pagar estas, acerte com a pessoa o que ela não devolveu.`
      : []
  })

/** As férias e o 13º de um termo mais antigo já se gozaram ou pagaram de outro modo: o novo não os conta. */
const MESES_DO_QUE_O_TERMO_CONTA = 24

/**
 * Do que se pagou, ou ainda se pode pagar, e deixou de valer no mesmo contrato: a devolução combina-se à parte, e pode não ter
 * acontecido; a conta de um mês fechado não se cancelou sozinha.
 */
export const avisosDosTermosSemEfeito = (
  rescisoes: readonly Rescisao[],
  { admissao = '', desligamento }: { admissao?: Dia; desligamento: Dia },
): string[] =>
  rescisoes.flatMap(rescisao => {
    const { dtDeslig, termo } = rescisao
    const conta = situacaoDaContaDaRescisao(rescisao)
    const contaDeNovo = dtDeslig >= admissao && dtDeslig > somarMeses(desligamento, -MESES_DO_QUE_O_TERMO_CONTA)
    if (!deixouDeValer(rescisao) || !(conta?.paga || conta?.aberta) || !contaDeNovo) return []
    const qual = `${diaBr(dtDeslig)}, de ${formatarCentavos(termo.liquidoCentavos)} líquidos (conta ${conta.texto})`
    // Da que se pagou em parte, o que falta já não se paga a ninguém.
    const porCancelar = contasDaRescisao(rescisao).some(uma => uma.situacao === 'Pendente' && !saiuDinheiro(uma))
    const resolver = [porCancelar && 'cancele a conta pendente', conta.paga && 'desconte o que a pessoa não devolveu']
    return `O termo de ${qual}, deixou de valer, e este paga outra vez as férias e o 13º dele: ${resolver.filter(Boolean).join(' e ')}.`
  })
