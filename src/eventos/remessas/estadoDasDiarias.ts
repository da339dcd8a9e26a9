import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import type { ConciliacaoDoPix, PresencaDeEvento, RemessaDeEvento } from '../tiposDaNoite'

export type PresencasPorId = ReadonlyMap<string, PresencaDeEvento>
export type RemessasPorId = ReadonlyMap<string, RemessaDeEvento>

/** Como se chama nas frases: "a remessa NSA 12", ou "a remessa paga por fora em 14/12/2026". */
export const nomeDaRemessa = ({
  semArquivo,
  nsa,
  data,
}: Pick<RemessaDeEvento, 'semArquivo' | 'nsa' | 'data'>): string =>
  semArquivo ? `paga por fora em ${diaBr(data)}` : `NSA ${nsa}`

/** Os Pix de uma remessa, cada um com as diárias que paga. */
export function pixDaRemessa({ vinculos, vinculosMultiplos }: RemessaDeEvento): Map<string, string[]> {
  const pix = new Map(Object.entries(vinculos ?? {}).map(([etiqueta, id]) => [etiqueta, [id]]))
  for (const [etiqueta, ids] of Object.entries(vinculosMultiplos ?? {}))
    pix.set(etiqueta, [...new Set([...(pix.get(etiqueta) ?? []), ...ids])])
  return pix
}

/** Procurar uma diária em milhares de Pix, a cada uma das milhares, custaria o quadrado. */
function porDiaria<T>(ler: (remessa: RemessaDeEvento) => Iterable<readonly [string, T]>) {
  const lidas = new WeakMap<RemessaDeEvento, Map<string, T>>()
  return (remessa: RemessaDeEvento, presencaId: string): T | undefined => {
    const lida = lidas.get(remessa) ?? new Map(ler(remessa))
    lidas.set(remessa, lida)
    return lida.get(presencaId)
  }
}

export const etiquetaDaDiaria = porDiaria(remessa =>
  [...pixDaRemessa(remessa)].flatMap(([etiqueta, ids]) => ids.map(id => [id, etiqueta] as const)),
)

/** A chave com que o Pix dela saiu, e não a que a pessoa tem hoje. Do pago por fora não se sabe, nem se foi por Pix. */
export const chaveQueRecebeu = (remessa: RemessaDeEvento, presencaId: string, deHoje = ''): string =>
  remessa.semArquivo ? '' : (remessa.chavesPix?.[etiquetaDaDiaria(remessa, presencaId) ?? ''] ?? deHoje)

const diariaNoArquivo = porDiaria(({ presencaIds, diariasCentavos = [] }) =>
  diariasCentavos.map((centavos, i) => [presencaIds[i]!, centavos] as const),
)

/** Quanto se devia por ela quando o arquivo saiu, antes do INSS. */
export const brutoNaRemessa = (
  remessa: RemessaDeEvento,
  { id, diariaCentavos = 0 }: Pick<PresencaDeEvento, 'id' | 'diariaCentavos'>,
): number => remessa.recibo?.porPresenca[id]?.brutoCentavos ?? diariaNoArquivo(remessa, id) ?? diariaCentavos

/** A remessa que espera o banco por esta diária. */
export function remessaQueSegura(
  { id, pagamento, remessaId }: PresencaDeEvento,
  remessas: RemessasPorId,
): RemessaDeEvento | null {
  const remessa = pagamento === 'em_remessa' && remessaId ? remessas.get(remessaId) : undefined
  if (!remessa || remessa.status === 'cancelada') return null
  const etiqueta = etiquetaDaDiaria(remessa, id)
  return etiqueta && remessa.conciliacao?.[etiqueta]?.reparo?.acao === 'devolvida' ? null : remessa
}

/** Esperava o banco nesta remessa quando ela se cancelou, e ainda ninguém disse se ele a pagou. */
export function saiuComOCancelamento(
  remessa: RemessaDeEvento,
  { id, pagamento = 'pendente', arquivoCancelado }: PresencaDeEvento,
): boolean {
  const { situacao, reparo } = remessa.conciliacao?.[etiquetaDaDiaria(remessa, id) ?? ''] ?? {}
  const devolvidaAntes = reparo?.acao === 'devolvida' && !reparo.automatico
  return pagamento === 'pendente' && arquivoCancelado === undefined && situacao !== 'rejeitado' && !devolvidaAntes
}

/** Quem sai de uma remessa volta à fila, a não ser que o banco já lhe tenha pago o Pix de outra. */
export const aoSairDaRemessa = (
  { remessaQueJaPagou }: Pick<PresencaDeEvento, 'remessaQueJaPagou'>,
  agora: string,
): Partial<PresencaDeEvento> =>
  remessaQueJaPagou
    ? {
        pagamento: 'pago',
        pagoEm: agora,
        remessaId: remessaQueJaPagou,
        pagamentoConfirmadoPeloBanco: true,
        pagamentoRetornoMotivo: null,
      }
    : { pagamento: 'pendente', remessaId: null }

export const foiPagaPor = (
  remessa: RemessaDeEvento,
  { pagamento, remessaId, remessaQueJaPagou }: PresencaDeEvento,
): boolean => remessaQueJaPagou === remessa.id || (remessaId === remessa.id && pagamento === 'pago')

export type SituacaoDaDiaria = 'pago' | 'em_remessa' | 'presa' | 'aguardando' | 'recusado' | 'retido' | 'pendente'

export const SITUACOES_DA_DIARIA: Readonly<Record<SituacaoDaDiaria, string>> = {
  pago: 'paga',
  em_remessa: 'no banco',
  presa: 'presa numa remessa que não existe',
  aguardando: 'agendada no banco',
  recusado: 'recusada pelo banco',
  retido: 'retida, sem saída registrada',
  pendente: 'pendente',
}

const DEVOLVIDA_A_MAO = 'devolvida à fila'

export function situacaoDaDiaria(presenca: PresencaDeEvento, remessas: RemessasPorId): SituacaoDaDiaria {
  const { id, pagamento, saidaEm, saidaJustificada, pagamentoConfirmadoPeloBanco, pagamentoRetornoMotivo } = presenca
  if (pagamento === 'pago') return 'pago'
  if (pagamento === 'em_remessa') {
    const remessa = remessaQueSegura(presenca, remessas)
    if (!remessa) return 'presa'
    const veredicto = remessa.conciliacao?.[etiquetaDaDiaria(remessa, id) ?? '']?.situacao
    if (veredicto === 'agendado') return 'aguardando'
    return veredicto === 'rejeitado' ? 'recusado' : 'em_remessa'
  }
  if (!saidaEm && !saidaJustificada) return 'retido'
  const recusou =
    pagamentoConfirmadoPeloBanco === false &&
    !!pagamentoRetornoMotivo &&
    !pagamentoRetornoMotivo.startsWith(DEVOLVIDA_A_MAO)
  return recusou ? 'recusado' : 'pendente'
}

/** O que foi mesmo ao banco: a diária, menos o INSS do recibo. */
export const valorPagoDaDiaria = (
  remessa: RemessaDeEvento,
  diaria: Pick<PresencaDeEvento, 'id' | 'diariaCentavos'>,
): number => brutoNaRemessa(remessa, diaria) - (remessa.recibo?.porPresenca[diaria.id]?.descontoCentavos ?? 0)

/** O que a diária tira do caixa: a que está no banco, ou já foi paga, sai sem o INSS do recibo. */
export function saidaDaDiaria(
  presenca: PresencaDeEvento,
  remessas: RemessasPorId,
): { valorCentavos: number; inssCentavos: number } {
  const { id, pagamento, remessaId, diariaCentavos = 0 } = presenca
  const remessa = pagamento === 'pago' ? remessas.get(remessaId ?? '') : remessaQueSegura(presenca, remessas)
  if (!remessa) return { valorCentavos: diariaCentavos, inssCentavos: 0 }
  const inssCentavos = remessa.recibo?.porPresenca[id]?.descontoCentavos ?? 0
  return { valorCentavos: valorPagoDaDiaria(remessa, presenca), inssCentavos }
}

const ESTADOS_DO_PIX = [
  'pago_apos_devolver',
  'recusado_devolvido',
  'devolvida',
  'pago',
  'pago_manual',
  'recusado',
  'aguardando',
  'sem_resposta',
] as const
export type EstadoDoPix = (typeof ESTADOS_DO_PIX)[number]

export function estadoDoPix(
  conciliacao: ConciliacaoDoPix | undefined,
  diarias: readonly PresencaDeEvento[],
): EstadoDoPix {
  const { situacao, reparo } = conciliacao ?? {}
  if (reparo?.acao === 'devolvida') {
    if (situacao === 'pago') return reparo.oDinheiroVoltou ? 'devolvida' : 'pago_apos_devolver'
    return situacao === 'rejeitado' ? 'recusado_devolvido' : 'devolvida'
  }
  if (situacao === 'pago') return 'pago'
  if (reparo?.acao === 'paga_manual') return 'pago_manual'
  if (situacao === 'rejeitado') return 'recusado'
  if (situacao === 'agendado') return 'aguardando'
  if (!diarias.length) return 'sem_resposta'
  if (diarias.every(({ pagamento }) => pagamento === 'pago'))
    return diarias.every(p => p.pagamentoConfirmadoPeloBanco === true) ? 'pago' : 'pago_manual'
  const naFila = diarias.every(({ pagamento }) => pagamento !== 'em_remessa' && pagamento !== 'pago')
  const recusada = diarias.some(p => p.pagamentoConfirmadoPeloBanco === false && p.pagamentoRetornoMotivo)
  return naFila && recusada ? 'recusado_devolvido' : 'sem_resposta'
}

export interface ContagemDaRemessa {
  porEstado: Record<EstadoDoPix, number>
  total: number
  qtdPagamentos: number
  /** Conhecem-se todos os Pix do arquivo. */
  fecha: boolean
  pagos: number
  recusados: number
  recusadosParados: number
  aguardando: number
  semResposta: number
  devolvidas: number
  atencao: number
  resolvidas: number
}

export const diariasDe = (ids: readonly string[], presencas: PresencasPorId): PresencaDeEvento[] =>
  ids.flatMap(id => presencas.get(id) ?? [])

export function contagemDaRemessa(remessa: RemessaDeEvento, presencas: PresencasPorId): ContagemDaRemessa {
  const porEstado = Object.fromEntries(ESTADOS_DO_PIX.map(estado => [estado, 0])) as Record<EstadoDoPix, number>
  const pix = pixDaRemessa(remessa)
  for (const [etiqueta, ids] of pix)
    porEstado[estadoDoPix(remessa.conciliacao?.[etiqueta], diariasDe(ids, presencas))]++
  const total = pix.size
  const qtdPagamentos = typeof remessa.qtdPagamentos === 'number' ? remessa.qtdPagamentos : total
  const pagos = porEstado.pago + porEstado.pago_manual
  return {
    porEstado,
    total,
    qtdPagamentos,
    fecha: total === qtdPagamentos,
    pagos,
    recusados: porEstado.recusado + porEstado.recusado_devolvido,
    recusadosParados: porEstado.recusado,
    aguardando: porEstado.aguardando,
    semResposta: porEstado.sem_resposta,
    devolvidas: porEstado.devolvida,
    atencao: porEstado.pago_apos_devolver,
    resolvidas: pagos + porEstado.devolvida + porEstado.recusado_devolvido + porEstado.pago_apos_devolver,
  }
}

export const fraseDaContagem = (contagem: ContagemDaRemessa): string =>
  [
    `${contagem.pagos} pago(s)`,
    contagem.recusados && `${contagem.recusados} recusado(s)`,
    contagem.devolvidas && `${contagem.devolvidas} devolvido(s)`,
    contagem.aguardando && `${contagem.aguardando} aguardando o banco`,
    contagem.semResposta && `${contagem.semResposta} sem resposta`,
    contagem.atencao && `${contagem.atencao} pago(s) depois de devolvido(s)`,
  ]
    .filter(Boolean)
    .join(' · ')

export interface DiariasDaRemessa {
  /** As que ainda esperam o banco nesta remessa. */
  ids: string[]
  jaPagas: number
  devolvidasOuEmOutra: number
  naoEncontradas: number
}

/** Em que diárias pode mexer um ato sobre a remessa inteira. */
export function diariasDaRemessa(remessa: RemessaDeEvento, presencas: PresencasPorId): DiariasDaRemessa {
  const conta: DiariasDaRemessa = { ids: [], jaPagas: 0, devolvidasOuEmOutra: 0, naoEncontradas: 0 }
  const viva = new Map([[remessa.id, { ...remessa, status: 'gerada' as const }]])
  for (const id of new Set(remessa.presencaIds)) {
    const presenca = presencas.get(id)
    if (!presenca) conta.naoEncontradas++
    else if (presenca.pagamento === 'pago') conta.jaPagas++
    else if (remessaQueSegura(presenca, viva)) conta.ids.push(id)
    else conta.devolvidasOuEmOutra++
  }
  return conta
}

/** O estado que os Pix dão à remessa; nada, enquanto algum não tem desfecho. */
export function statusDosPix(contagem: ContagemDaRemessa): 'paga' | 'conciliada' | null {
  const { fecha, total, pagos, resolvidas } = contagem
  if (!fecha || !total || resolvidas !== total) return null
  return pagos === total ? 'paga' : 'conciliada'
}

export const diaDaNoite = (data: Dia): string => `${data.slice(8)}/${data.slice(5, 7)}`
