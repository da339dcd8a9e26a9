/*
 * Holds the rules and the wording for the states of a benefit order. The main states form a line,
 * and position in it answers questions such as whether the order already pays; 'conciliado' is
 * treated as 'creditado' throughout, and 'cancelado' stays outside the line. From the same states
 * come the labels, the milestones read from the trail and the sentence that tells the user what to
 * do next.
 */
import { diaBr } from '@/data/calendario/textos'
import type { Tom } from '@/data/ui/avisos/Selo'
import type { Beneficio } from '../compraDeBeneficio'
import type { SituacaoDoPrazo } from './prazos'
import type {
  AcaoDaTrilhaDoPedido,
  ArquivoDoPedido,
  CabecalhoDoPedido,
  EntradaDaTrilhaDoPedido,
  EstadoDoPedidoBeneficio,
} from './tipos'

export const BENEFICIOS = ['VT', 'VR', 'VA'] as const satisfies readonly Beneficio[]

export const ROTULOS_DOS_BENEFICIOS: Readonly<Record<Beneficio, string>> = {
  VT: 'Vale-transporte',
  VR: 'Vale-refeição',
  VA: 'Vale-alimentação',
}

export const MINIMO_DO_MOTIVO = 10
/**
 * Spaces at the ends do not count, so ten blanks are no reason, and neither is null.
 */
export const motivoEscrito = (texto: string | null | undefined): boolean =>
  (texto ?? '').trim().length >= MINIMO_DO_MOTIVO

/**
 * The order matters: comparisons of progress use the index in this list, so a state inserted here
 * shifts what counts as before or after approval.
 */
export const ESTADOS_PRINCIPAIS = ['rascunho', 'conferencia', 'aprovado', 'enviado', 'creditado', 'encerrado'] as const

const ESTADOS: Readonly<Record<EstadoDoPedidoBeneficio, { rotulo: string; tom: Tom }>> = {
  rascunho: { rotulo: 'Rascunho', tom: 'neutro' },
  conferencia: { rotulo: 'Em conferência', tom: 'atencao' },
  aprovado: { rotulo: 'Aprovado', tom: 'info' },
  enviado: { rotulo: 'Enviado', tom: 'aCaminho' },
  creditado: { rotulo: 'Creditado', tom: 'ok' },
  conciliado: { rotulo: 'Creditado', tom: 'ok' },
  encerrado: { rotulo: 'Encerrado', tom: 'neutro' },
  cancelado: { rotulo: 'Cancelado', tom: 'grave' },
}

type ComEstado = Pick<CabecalhoDoPedido, 'estado'>

/**
 * Waiting for approval is not a state of its own but 'conferencia' with a flag, and just the label
 * changes. A state missing from the table shows its raw name in a neutral tone.
 */
export const estadoNaTela = ({ estado, emAprovacao }: ComEstado & { emAprovacao?: boolean }) =>
  estado === 'conferencia' && emAprovacao
    ? { ...ESTADOS.conferencia, rotulo: 'Aguardando aprovação' }
    : (ESTADOS[estado] ?? { rotulo: estado, tom: 'neutro' as Tom })

/**
 * Places 'conciliado' on the line. Without this its position would be -1, and a credited order
 * would look as if it did not pay.
 */
const naLinha = (estado: EstadoDoPedidoBeneficio) => (estado === 'conciliado' ? 'creditado' : estado)

/** Fora da linha, -1. */
export const posicaoDoEstado = (estado: EstadoDoPedidoBeneficio): number =>
  (ESTADOS_PRINCIPAIS as readonly string[]).indexOf(naLinha(estado))

/**
 * 'encerrado' is still alive here: a closed order goes on counting in its month.
 */
export const pedidoVivo = ({ estado }: ComEstado): boolean => estado !== 'cancelado'

/** Antes de aprovado, o pedido ainda não é de ninguém. */
export const pedidoPaga = ({ estado }: ComEstado): boolean => posicaoDoEstado(estado) >= posicaoDoEstado('aprovado')

/** O saldo dos cartões cobriu o pedido inteiro: não há o que mandar à operadora, nem crédito a esperar. */
export const nadaACarregar = ({ estado, totais }: Pick<CabecalhoDoPedido, 'estado' | 'totais'>): boolean =>
  pedidoPaga({ estado }) && totais?.totalCentavos === 0

/**
 * Named state by state, not by position, so that 'cancelado', at -1, is not taken for something
 * before approval.
 */
export const pedidoEmPreparo = ({ estado }: ComEstado): boolean => estado === 'rascunho' || estado === 'conferencia'

/** Até ir à operadora, o que mudou nas fichas ainda se pode levar ao pedido. */
export const pedidoSeConfere = (pedido: ComEstado): boolean => pedidoEmPreparo(pedido) || pedido.estado === 'aprovado'

/** O cancelado cuja conta a pagar não se pôde cancelar já custou o dinheiro: o mês dele está comprado. */
export const pedidoContaNoMes = (pedido: Pick<CabecalhoDoPedido, 'estado' | 'contaAPagar'>): boolean =>
  pedidoVivo(pedido) || (pedido.contaAPagar?.fonte ?? pedido.contaAPagar?.situacao === 'bloqueada')

/**
 * Covers a payable that failed as well as one that is blocked, whereas pedidoContaNoMes looks at
 * the block alone.
 */
export const contaTravada = ({ contaAPagar }: Pick<CabecalhoDoPedido, 'contaAPagar'>): boolean =>
  contaAPagar?.situacao === 'bloqueada' || contaAPagar?.situacao === 'erro'

/** O último arquivo neste formato. O que se gerou antes de o pedido ser reaberto tem os valores de antes. */
export const arquivoEmVigor = (
  { arquivos, aprovadoEm }: Pick<CabecalhoDoPedido, 'arquivos' | 'aprovadoEm'>,
  tradutorId: string,
  serve: (arquivo: ArquivoDoPedido) => boolean = () => true,
) =>
  arquivos?.findLast(
    arquivo => arquivo.tradutor === tradutorId && !!aprovadoEm && arquivo.em >= aprovadoEm && serve(arquivo),
  )

/**
 * 'nota' is for actions that record something without moving the order forward or back.
 */
export type SentidoDaAcao = 'avanco' | 'volta' | 'fim' | 'nota'

const ACOES: Readonly<Record<AcaoDaTrilhaDoPedido, [texto: string, sentido: SentidoDaAcao]>> = {
  criar: ['montou o pedido', 'avanco'],
  'editar-rascunho': ['mudou o rascunho', 'nota'],
  congelar: ['conferiu e congelou as linhas', 'avanco'],
  refazer: ['refez a conferência', 'volta'],
  ajustar: ['ajustou uma pessoa à mão', 'nota'],
  'liberar-direito': ['liberou compra acima do direito do mês', 'nota'],
  ciente: ['deu ciente nos avisos', 'nota'],
  'enviar-para-aprovacao': ['mandou para a aprovação', 'avanco'],
  devolver: ['devolveu para a conferência', 'volta'],
  aprovar: ['aprovou o pedido', 'avanco'],
  'registrar-arquivo': ['gerou o arquivo da operadora', 'nota'],
  'marcar-enviado': ['marcou como enviado à operadora', 'avanco'],
  'marcar-creditado': ['marcou o crédito nos cartões', 'avanco'],
  encerrar: ['encerrou o pedido', 'fim'],
  cancelar: ['cancelou o pedido', 'fim'],
  reabrir: ['reabriu o pedido', 'volta'],
}

export function acaoNaTela(acao: AcaoDaTrilhaDoPedido): { texto: string; sentido: SentidoDaAcao } {
  // An action missing from the table still reads as text: 'marcar-algo' becomes "marcar algo", as
  // a plain note.
  const [texto, sentido] = ACOES[acao] ?? [acao.replaceAll('-', ' '), 'nota']
  return { texto, sentido }
}

/** Quem levou o pedido a cada estado, da última vez; "fila" é a ida à aprovação. */
export function marcosDaTrilha(trilha: readonly EntradaDaTrilhaDoPedido[]) {
  // Later entries overwrite earlier ones, so the trail must come oldest first for the last time to
  // win.
  const marcos: Partial<Record<EstadoDoPedidoBeneficio | 'fila', EntradaDaTrilhaDoPedido>> = {}
  for (const entrada of trilha) {
    // Entries without a destination state mark no milestone.
    if (!entrada?.para) continue
    // Creation marks the draft whatever its origin. The others count when they change state:
    // adjusting a person within 'conferencia' does not replace who froze the order, and going from
    // 'creditado' to 'conciliado' is no change at all.
    if (entrada.acao === 'criar') marcos.rascunho = entrada
    else if (naLinha(entrada.para) !== entrada.de) marcos[naLinha(entrada.para)] = entrada
    // Kept apart from the state test, because going to approval may leave the order in
    // 'conferencia' and would then mark nothing.
    if (entrada.acao === 'enviar-para-aprovacao') marcos.fila = entrada
  }
  return marcos
}

/**
 * Cuts to the first ten characters, so a full timestamp also works; without a date the sentence
 * simply ends earlier.
 */
const ate = (dia: string | undefined) => (dia ? ` (até ${diaBr(dia.slice(0, 10))})` : '')

export function proximoPasso(
  pedido: Pick<CabecalhoDoPedido, 'estado' | 'emAprovacao' | 'datas' | 'contaAPagar' | 'totais'>,
  situacao: SituacaoDoPrazo,
): string {
  // Comes before the states, since a stuck payable needs attention wherever the order is.
  if (contaTravada(pedido)) return 'Conta a pagar travada — abra o pedido para ver o motivo.'
  // An approved order whose balances covered everything skips sending and credit and goes straight
  // to closing. The deadline situation changes the text just for 'enviado', where the delay is in
  // the credit.
  const passos = {
    rascunho: 'Conferir as linhas e congelar.',
    conferencia: pedido.emAprovacao
      ? 'Outra pessoa aprovar (ou devolver).'
      : 'Resolver travas e avisos e mandar para a aprovação.',
    aprovado: nadaACarregar(pedido)
      ? 'Encerrar o pedido.'
      : `Gerar o arquivo e enviar à operadora${ate(pedido.datas?.enviarAte)}.`,
    enviado:
      situacao === 'vencido'
        ? 'O crédito passou do prazo — confira com a operadora e marque quando cair.'
        : `Marcar o crédito quando cair${ate(pedido.datas?.creditoEfetivo)}.`,
    creditado: 'Encerrar o pedido.',
    encerrado: 'Nada a fazer — pedido fechado.',
    cancelado: 'Cancelado.',
  }
  // 'conciliado' has no entry above and takes the text of 'creditado'; an unknown state gives an
  // empty sentence.
  return passos[naLinha(pedido.estado)] ?? ''
}
