import { type Dia, somarDias } from '@/data/calendario/dias'
import { diasUteisEntre, proximoDiaUtil } from '@/data/calendario/diasUteis'
import { diaNoFuso } from '@/data/calendario/fuso'
import {
  type AnexoDoPedido,
  ESTADOS_ABERTOS,
  type EstadoDoPedidoDoPortal,
  type EventoDoPedidoDoPortal,
  type PassoDoPedido,
  type PedidoDoPortal,
} from './tipos'

/** Os títulos que a equipe lê na linha do tempo. */
export const TITULOS_DOS_EVENTOS: Readonly<Record<EventoDoPedidoDoPortal, string>> = {
  criou: 'Pedido feito',
  anexou: 'Arquivo anexado',
  respondeu: 'A pessoa respondeu',
  cancelou: 'A pessoa cancelou',
  reabriu: 'A pessoa reabriu',
  viu: 'Pedido aberto no setor',
  assumiu: 'Em análise',
  devolveu: 'Pedido o que falta',
  resolveu: 'Respondido',
  recusou: 'Não atendido',
  nota: 'Anotação interna',
  prazo: 'Passou do prazo: aviso enviado',
  bloqueio: 'Acesso bloqueado',
}

/** Os mesmos, ditos a quem pediu; o que é só da empresa não lhe chega. */
export const EVENTOS_NO_PORTAL: Readonly<Partial<Record<EventoDoPedidoDoPortal, string>>> = {
  criou: 'Você pediu',
  anexou: 'Arquivo anexado',
  respondeu: 'Você respondeu',
  cancelou: 'Você cancelou',
  reabriu: 'Você abriu de novo',
  viu: 'A empresa recebeu',
  assumiu: 'Em análise',
  devolveu: 'A empresa pediu mais',
  resolveu: 'Respondido',
  recusou: 'Não atendido',
  prazo: 'O prazo passou. Outra pessoa já foi avisada.',
  bloqueio: 'Acesso bloqueado',
}

/** O dia útil em que a resposta é esperada. */
export function somarDiasUteis(dia: Dia, quantos: number): Dia {
  let atual = dia
  for (let i = 0; i < quantos; i++) atual = proximoDiaUtil(somarDias(atual, 1))
  return atual
}

export const estaAberto = (estado: EstadoDoPedidoDoPortal): boolean =>
  (ESTADOS_ABERTOS as readonly string[]).includes(estado)

type Passo = Omit<PassoDoPedido, 'em'>

/** O pedido com mais um passo na linha do tempo, que só cresce. */
export function comPasso(
  pedido: PedidoDoPortal,
  passo: Passo,
  em: string,
  mudancas: Partial<PedidoDoPortal> = {},
): PedidoDoPortal {
  const estado = mudancas.estado ?? pedido.estado
  return { ...pedido, ...mudancas, estado, aberto: estaAberto(estado), linha: [...pedido.linha, { ...passo, em }] }
}

/** Enquanto esperou pela pessoa, o prazo da empresa não correu. */
export const prazoDepoisDaEspera = (
  { prazoEm, paradoDesde }: Pick<PedidoDoPortal, 'prazoEm' | 'paradoDesde'>,
  hoje: Dia,
): Dia | null =>
  prazoEm && paradoDesde ? somarDiasUteis(prazoEm, diasUteisEntre(paradoDesde, hoje)) : (prazoEm ?? null)

/** Outra pessoa já soube que este prazo passou. Quem ganha outro prazo volta a contar. */
export function subiuNestePrazo({ prazoEm, linha }: Pick<PedidoDoPortal, 'prazoEm' | 'linha'>): boolean {
  const avisadoEm = linha.findLast(({ evento }) => evento === 'prazo')?.em
  return !!prazoEm && !!avisadoEm && diaNoFuso(avisadoEm) > prazoEm
}

export const passoDosAnexos = (
  novos: readonly AnexoDoPedido[],
  quem: Pick<PassoDoPedido, 'lado' | 'porUid' | 'porNome'>,
): Passo => ({ ...quem, evento: 'anexou', texto: novos.map(({ nome }) => nome).join(', ') })
