/*
 * Decides who may prepare, approve, move or release benefit orders, from the actor's roles and
 * permissions. The small predicates answer without looking at an order; podeAprovarPedido builds
 * on them and adds the order's state, its list of preparers and its open locks, returning a
 * verdict with the sentence to show. Nothing is read or written here, so the caller has to pass
 * current locks and the company's option.
 */
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { type Ator, atorPode, temPapel } from '@/sessao/permissoes/ator'
import { FOLHA } from '@/sessao/permissoes/conjuntos'
import { naFila } from './movimento'
import type { CabecalhoDoPedido, TravaDoPedido } from './tipos'

/**
 * Role and permission are both required here, while approval below is met by either one.
 */
export const preparaPedidos = (ator: Ator): boolean => temPapel(ator, 'Admin', 'RH') && atorPode(ator, 'editar')

export const aprovaPedidos = (ator: Ator): boolean =>
  temPapel(ator, 'Admin', 'Financeiro') || atorPode(ator, 'beneficiosAprovarPedido')

export const movePedidos = (ator: Ator): boolean => preparaPedidos(ator) || aprovaPedidos(ator)

export const liberaAcimaDoDireito = (ator: Ator): boolean => atorPode(ator, 'beneficiosLiberarDireito')

/** O documento dos parâmetros chega a todo celular e relógio de ponto; os dados das operadoras, e outras partes, não. */
export const leParametrosDoEscritorio = (ator: Ator): boolean =>
  temPapel(ator, ...FOLHA) || atorPode(ator, 'dpParametros')

export const SO_QUEM_APROVA =
  'Aprovar pedido de benefício é do Admin, do Financeiro ou de quem tem a permissão "Aprovar pedido de benefício".'

/**
 * Strict comparison, so a missing compras or an unset field counts as no.
 */
export const adminAprovaOProprio = ({ compras }: Pick<ParametrosDoDp, 'compras'>): boolean =>
  compras?.adminPreparaEAprovaBeneficio === true

/** O Admin que preparou o pedido e não o aprova, porque a empresa não escolheu isso. */
export const recusadoPorPreparar = (pedido: CabecalhoDoPedido, ator: Ator, adminAprova: boolean): boolean =>
  naFila(pedido) && pedido.preparadores.includes(ator.uid) && temPapel(ator, 'Admin') && !adminAprova

export function podeAprovarPedido(
  pedido: CabecalhoDoPedido,
  ator: Ator,
  travas: readonly TravaDoPedido[],
  opcoes: { adminAprovaOProprio: boolean },
): { pode: boolean; motivo: string } {
  const nao = (motivo: string) => ({ pode: false, motivo })
  if (!naFila(pedido)) return nao('O pedido ainda não foi enviado para aprovação.')
  const preparou = pedido.preparadores.includes(ator.uid)
  // Having prepared the order blocks approval even for someone who holds the approval permission;
  // an Admin gets past only when the company's option is on.
  if (preparou && !(opcoes.adminAprovaOProprio && temPapel(ator, 'Admin')))
    return nao(
      'Você mexeu neste pedido (montou, conferiu, ajustou ou deu ciente) — quem prepara não aprova. Peça a outra pessoa com permissão de aprovar.',
    )
  if (!aprovaPedidos(ator)) return nao(SO_QUEM_APROVA)
  if (travas.length) return nao(`Há ${travas.length} trava(s) no pedido — ele volta para quem preparou.`)
  return {
    pode: true,
    motivo: preparou
      ? 'Você preparou este pedido e, como Admin, pode aprová-lo também (a empresa escolheu assim em Financeiro → Alçadas de aprovação).'
      : 'Você pode aprovar.',
  }
}
