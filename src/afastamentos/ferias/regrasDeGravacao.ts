/*
 * Decides whether a write to a vacation document may go through, comparing the document before and
 * after and consulting other records as they are now. One exported rule guards the payment and its
 * frozen amounts, the other guards the launch: days, balance, dates and the art. 134 waiver. Both
 * return false for a plain denial and throw through `recusarSe` or `recusa` when the person should
 * read a reason. A launch repeats the form's own calculation here, so stale screens are caught at
 * the moment of writing.
 */
import type { MudancaDeDocumento, OutroRegistro, Procura } from '@nuvem/comum/acesso'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import { naoMudou } from '@nuvem/comum/mudanca'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { CANCELADA, diasForaDoPrazo } from '@/cadastro/prazos/periodosDasFerias'
import type { Funcionario } from '@/cadastro/tipos'
import { ehDiaIso } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import type { Busca } from '@/escalas/batidas/batidasReunidas'
import type { EscalaZerada, Lotacao, Posto } from '@/escalas/tipos'
import { calcularFerias } from '@/folha/ferias/recibo'
import {
  buscaDasLinhasDoDecimo,
  buscaDosDecimosDas,
  type CabecalhoDoDecimo,
  type LinhaDoDecimoDaPessoa,
  type ParcelaJaPaga,
  parcelasJaPagas,
  porqueNaoAdianta,
} from '../decimo/parcelaJaPaga'
import { procurarDiasQueFaltou } from '../lerDiasQueFaltou'
import type { Ferias } from '../tipos'
import { periodosAfastada } from './afastada'
import { feriadosDeQuemSai } from './feriadosDeQuemSai'
import { conferenciaDasFerias, pagasNaRescisao, saldosParaLancar } from './lancamento'

/**
 * Fixed from the launch on: an update that changes any of these is refused, since balance, end
 * date and receipt were all worked out from them.
 */
const DO_LANCAMENTO = [
  'funcionarioId',
  'aquisitivoDe',
  'aquisitivoAte',
  'concessivoAte',
  'inicio',
  'fim',
  'diasGozados',
  'diasAbono',
  'adiantar13',
  'liberacaoArt134',
]
const DO_RECIBO = ['status', 'pagoEm', 'valores']

/** As verbas são as destes dias, e o líquido é o que sobra delas: a folha abate o que o recibo diz ter retido. */
function reciboFecha(ferias: Ferias): boolean {
  const { valores } = ferias
  // The amounts come with the write and may have any shape, so the lists are checked before
  // `reduce` runs on them.
  if (!Array.isArray(valores?.porCompetencia) || !Array.isArray(valores.descontos)) return false
  if (valores.mediaDepoisCentavos) return false
  // `ferias` is spread after `valores`, so dates and days come from the document, not from the
  // receipt. A receipt made for 20 days thus fails on a vacation of 15.
  const { memoria: _, ...verbas } = calcularFerias({ ...valores, ...ferias, diasEmDobro: diasForaDoPrazo(ferias) })
  const { brutoCentavos, inssCentavos, irrfCentavos, liquidoCentavos, porCompetencia, descontos } = valores
  // A null entry or one without an amount turns the sum into `NaN`, which equals nothing, so the
  // receipt is refused instead of counting it as zero.
  const descontado = descontos.reduce((soma, desconto) => soma + desconto?.valorCentavos, 0)
  // Three checks: each recalculated amount matches, the INSS split by month adds up to the total,
  // and the net closes. With gross 4000,00, INSS 400,00, IRRF 100,00 and discounts of 90,00, the
  // net has to be 3410,00.
  return (
    Object.entries(verbas).every(([verba, centavos]) => valores[verba as keyof typeof verbas] === centavos) &&
    porCompetencia.reduce((soma, parte) => soma + parte?.inssCentavos, 0) === inssCentavos &&
    brutoCentavos - inssCentavos - irrfCentavos - descontado === liquidoCentavos
  )
}

/**
 * ISO days sort as text in calendar order, so `<=` is enough; today itself is accepted.
 */
const jaChegou = (dia: unknown): boolean => ehDiaIso(dia) && dia <= hoje()

/**
 * Pagas ou canceladas, as férias ficam como estão: a aba que ainda as via programadas não paga nem cancela por cima. Das pagas só
 * se corrige o dia em que o foram.
 */
export function respeitaORecibo(mudanca: MudancaDeDocumento): boolean {
  // `antes` is null on creation and `depois` on deletion, and deletion is denied.
  const [antes, depois] = [mudanca.antes, mudanca.depois] as unknown as (Ferias | null)[]
  if (!depois) return false
  recusarSe(antes?.status === CANCELADA && !naoMudou(mudanca, DO_RECIBO) && 'Estas férias já foram canceladas.')
  recusarSe(antes?.status === 'Paga' && !naoMudou(mudanca, ['status', 'valores']) && 'Estas férias já estão pagas.')
  // Outside a payment, neither the amounts nor the payment day may be written or altered.
  if (depois.status !== 'Paga') return naoMudou(mudanca, ['valores', 'pagoEm'])
  const registra = antes?.status !== 'Paga'
  // The day is checked when the payment is registered or the day changes, so an edit such as
  // `comunicadoEm` on a paid vacation does not have to pass it again.
  const dataOPagamento = registra || !naoMudou(mudanca, ['pagoEm'])
  recusarSe(dataOPagamento && !jaChegou(depois.pagoEm) && 'O dia do pagamento é, no máximo, hoje.')
  recusarSe(
    registra &&
      !reciboFecha(depois) &&
      'O recibo não é o destas férias: abra-as de novo e registre o pagamento outra vez.',
  )
  return true
}

/**
 * The person's lines are read first because the search for the closings is built from them.
 */
function parcelasPagasA(funcionarioId: string, procurar: Procura): ParcelaJaPaga[] {
  const ler = <T>({ colecao, filtros }: Busca) => procurar<T>(colecao, filtros)
  const linhas = ler<LinhaDoDecimoDaPessoa>(buscaDasLinhasDoDecimo(funcionarioId))
  return parcelasJaPagas(ler<CabecalhoDoDecimo>(buscaDosDecimosDas(linhas)), linhas, hoje())
}

/** O 13º pode ter-se fechado entre o dia em que se marcaram as férias e aquele em que elas se pagam. */
function porqueNaoSePaga(ferias: Ferias, ficha: Funcionario | null, procurar: Procura): string | null {
  if (ficha && pagasNaRescisao(ferias, ficha)) return 'A rescisão já pagou estas férias.'
  // Without an advance in the receipt there is nothing to compare, and the 13th salary records are
  // not read.
  if (!ferias.valores?.adiantamento13Centavos) return null
  const jaPago = porqueNaoAdianta(parcelasPagasA(ferias.funcionarioId, procurar), ferias, ficha?.admissao, hoje())
  return jaPago && `${jaPago} Cancele estas férias e lance-as de novo, sem o adiantamento.`
}

const ehTexto = (valor: unknown) => typeof valor === 'string'

const MUDARAM = 'A ficha ou as férias desta pessoa mudaram entretanto: abra-as de novo e repita.'

/** A conferência do formulário, com os registros de agora: duas abas não gastam o mesmo saldo. */
function podeLancar(id: string, ferias: Ferias, ficha: Funcionario | null, outro: OutroRegistro, procurar: Procura) {
  const { funcionarioId, inicio, diasGozados: dias, diasAbono: abono, liberacaoArt134 } = ferias
  const dela = <T>(colecao: string) => procurar<T>(colecao, [['funcionarioId', '==', funcionarioId]])
  // The document's own id is left out so that it does not spend its own balance.
  const registrosDaPessoa = dela<Ferias>('ferias').filter(outra => outra.id !== id)
  const faltas = procurarDiasQueFaltou(({ colecao, filtros }) => procurar(colecao, filtros), funcionarioId)
  const lotacoes = dela<Lotacao>('escalas')
  // Each post is fetched once even if several allocations name it; allocations with no post, or
  // whose post is gone, add none.
  const postos = [...new Set(lotacoes.map(({ postoId }) => postoId))].flatMap(postoId => {
    const posto = postoId && (outro('postos', postoId) as Omit<Posto, 'id'> | null)
    return posto ? { ...posto, id: postoId } : []
  })
  // Values such as 1.5 or -1 are denied here, before they reach the balance calculation.
  if (!ficha || ![dias, abono].every(n => Number.isInteger(n) && n >= 0)) return false
  const aquisitivo = saldosParaLancar(ficha, registrosDaPessoa, hoje(), faltas, inicio).find(
    ({ periodo }) => periodo.inicioISO === ferias.aquisitivoDe,
  )
  if (!aquisitivo) throw recusa(MUDARAM)
  const { erros, fimISO } = conferenciaDasFerias({
    ficha,
    aquisitivo,
    registrosDaPessoa,
    feriados: feriadosDeQuemSai(
      postos,
      outro('config', 'dp') as ParametrosDoDp | null,
      hoje(),
    )({ ...ficha, id: funcionarioId }, lotacoes),
    afastada: periodosAfastada(dela<EscalaZerada>('escalas_zeradas')),
    parcelasDoDecimo: parcelasPagasA(funcionarioId, procurar),
    hoje: hoje(),
    pedido: { inicio, dias, abono, adiantar13: ferias.adiantar13, liberacaoArt134 },
  })
  const { fimISO: aquisitivoAte, concessivoAteISO } = aquisitivo.periodo
  // The dates sent must equal those calculated: 24 days from 2025-06-02 end on 2025-06-25, and any
  // other `fim` means the form was working from old data.
  const datasCertas =
    ferias.fim === fimISO && ferias.aquisitivoAte === aquisitivoAte && ferias.concessivoAte === concessivoAteISO
  // The specific error goes before the generic one, so someone short of balance reads that, not
  // just that something changed.
  recusarSe(erros[0])
  recusarSe(!datasCertas && MUDARAM)
  return true
}

/** Lançadas, as férias não mudam de dias: as erradas se cancelam e se lançam de novo. */
export function respeitaOSaldo(
  uid: string,
  mudanca: MudancaDeDocumento,
  outro: OutroRegistro,
  procurar: Procura = () => [],
): boolean {
  const [antes, depois] = [mudanca.antes, mudanca.depois] as unknown as (Ferias | null)[]
  if (!depois) return false
  const ficha = outro('funcionarios', depois.funcionarioId) as Funcionario | null
  if (antes) {
    recusarSe(!naoMudou(mudanca, DO_LANCAMENTO) && 'Férias lançadas não mudam de dias: cancele-as e lance-as de novo.')
    // Checked on the passage to paid, not on later edits to a vacation already paid.
    recusarSe(antes.status !== 'Paga' && depois.status === 'Paga' && porqueNaoSePaga(depois, ficha, procurar))
    return true
  }
  const { liberacaoArt134: liberacao, status, funcionarioId } = depois
  // A waiver has to carry the uid of whoever is writing, so nobody can sign it in another's name;
  // having no waiver is fine.
  const emSeuNome = !liberacao || (liberacao.porUid === uid && [liberacao.motivo, liberacao.em].every(ehTexto))
  // The cheap checks come first: `funcionarioId` must be text before `podeLancar` uses it in its
  // searches, and that one may throw a reason.
  return (
    status === 'Programada' &&
    ehTexto(funcionarioId) &&
    emSeuNome &&
    podeLancar(mudanca.id, depois, ficha, outro, procurar)
  )
}
