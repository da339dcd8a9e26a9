import type { MudancaDeDocumento, OutroRegistro, Procura } from '@nuvem/comum/acesso'
import { naoMudou } from '@nuvem/comum/mudanca'
import type { Funcionario } from '@/cadastro/tipos'
import { ehDiaIso } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import type { EscalaZerada, Lotacao, Posto } from '@/escalas/tipos'
import { CANCELADA, diasForaDoPrazo } from '@/folha/ferias/periodos'
import { calcularFerias } from '@/folha/ferias/recibo'
import type { ParametrosDoDp } from '@/folha/parametros'
import type { Busca } from '@/ponto/frequencia/batidasReunidas'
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
  if (!Array.isArray(valores?.porCompetencia) || !Array.isArray(valores.descontos)) return false
  if (valores.mediaDepoisCentavos) return false
  const { memoria: _, ...verbas } = calcularFerias({ ...valores, ...ferias, diasEmDobro: diasForaDoPrazo(ferias) })
  const { brutoCentavos, inssCentavos, irrfCentavos, liquidoCentavos, porCompetencia, descontos } = valores
  const descontado = descontos.reduce((soma, desconto) => soma + desconto?.valorCentavos, 0)
  return (
    Object.entries(verbas).every(([verba, centavos]) => valores[verba as keyof typeof verbas] === centavos) &&
    porCompetencia.reduce((soma, parte) => soma + parte?.inssCentavos, 0) === inssCentavos &&
    brutoCentavos - inssCentavos - irrfCentavos - descontado === liquidoCentavos
  )
}

const jaChegou = (dia: unknown): boolean => ehDiaIso(dia) && dia <= hoje()

/**
 * Pagas ou canceladas, as férias ficam como estão: a aba que ainda as via programadas não paga nem cancela por cima. Das pagas só
 * se corrige o dia em que o foram.
 */
export function respeitaORecibo(mudanca: MudancaDeDocumento): boolean {
  const [antes, depois] = [mudanca.antes, mudanca.depois] as unknown as (Ferias | null)[]
  if (!depois) return false
  if (antes?.status === CANCELADA) return naoMudou(mudanca, DO_RECIBO)
  if (antes?.status === 'Paga')
    return naoMudou(mudanca, ['status', 'valores']) && (naoMudou(mudanca, ['pagoEm']) || jaChegou(depois.pagoEm))
  return depois.status === 'Paga'
    ? jaChegou(depois.pagoEm) && reciboFecha(depois)
    : naoMudou(mudanca, ['valores', 'pagoEm'])
}

function parcelasPagasA(funcionarioId: string, procurar: Procura): ParcelaJaPaga[] {
  const ler = <T>({ colecao, filtros }: Busca) => procurar<T>(colecao, filtros)
  const linhas = ler<LinhaDoDecimoDaPessoa>(buscaDasLinhasDoDecimo(funcionarioId))
  return parcelasJaPagas(ler<CabecalhoDoDecimo>(buscaDosDecimosDas(linhas)), linhas, hoje())
}

/** O 13º pode ter-se fechado entre o dia em que se marcaram as férias e aquele em que elas se pagam. */
const adiantaODecimoJaPago = (ferias: Ferias, ficha: Funcionario | null, procurar: Procura): boolean =>
  !!ferias.valores?.adiantamento13Centavos &&
  !!porqueNaoAdianta(parcelasPagasA(ferias.funcionarioId, procurar), ferias, ficha?.admissao, hoje())

const ehTexto = (valor: unknown) => typeof valor === 'string'

/** A conferência do formulário, com os registros de agora: duas abas não gastam o mesmo saldo. */
function podeLancar(id: string, ferias: Ferias, ficha: Funcionario | null, outro: OutroRegistro, procurar: Procura) {
  const { funcionarioId, inicio, diasGozados: dias, diasAbono: abono, liberacaoArt134 } = ferias
  const dela = <T>(colecao: string) => procurar<T>(colecao, [['funcionarioId', '==', funcionarioId]])
  const registrosDaPessoa = dela<Ferias>('ferias').filter(outra => outra.id !== id)
  const faltas = procurarDiasQueFaltou(({ colecao, filtros }) => procurar(colecao, filtros), funcionarioId)
  const lotacoes = dela<Lotacao>('escalas')
  const postos = [...new Set(lotacoes.map(({ postoId }) => postoId))].flatMap(postoId => {
    const posto = postoId && (outro('postos', postoId) as Omit<Posto, 'id'> | null)
    return posto ? { ...posto, id: postoId } : []
  })
  if (!ficha || ![dias, abono].every(n => Number.isInteger(n) && n >= 0)) return false
  const aquisitivo = saldosParaLancar(ficha, registrosDaPessoa, hoje(), faltas, inicio).find(
    ({ periodo }) => periodo.inicioISO === ferias.aquisitivoDe,
  )
  if (!aquisitivo) return false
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
  const datasCertas =
    ferias.fim === fimISO && ferias.aquisitivoAte === aquisitivoAte && ferias.concessivoAte === concessivoAteISO
  return !erros.length && datasCertas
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
    const estaPagando = antes.status !== 'Paga' && depois.status === 'Paga'
    const jaPago = () => (ficha && pagasNaRescisao(depois, ficha)) || adiantaODecimoJaPago(depois, ficha, procurar)
    return naoMudou(mudanca, DO_LANCAMENTO) && !(estaPagando && jaPago())
  }
  const { liberacaoArt134: liberacao, status, funcionarioId } = depois
  const emSeuNome = !liberacao || (liberacao.porUid === uid && [liberacao.motivo, liberacao.em].every(ehTexto))
  return (
    status === 'Programada' &&
    ehTexto(funcionarioId) &&
    emSeuNome &&
    podeLancar(mudanca.id, depois, ficha, outro, procurar)
  )
}
