/*
 * Joins the fixed catalogue of cards with what a client saved, and decides which cards a role gets
 * to see. The saved part is only a set of overrides, so a null config yields the whole catalogue
 * with its defaults. Saved ids are first resolved to a card's current id, and the merged blocks
 * are then filtered by switch, mode and role.
 */
import { comoLista } from '@nuvem/comum/valores'
import { emLista } from '@/data/texto/basico'
import type { ColecaoConhecida } from '@/sessao/permissoes/dados'
import { papeisDaEquipe } from '@/sessao/permissoes/papeis'
import type { PapelBase } from '@/sessao/tipos'
import { type CartaoDoPainel, papeisQueRecebem } from '../cartao'
import { catalogoDoPainel } from '../catalogo'
import type { ModoDoPainel } from '../chao/usePainel'
import type { BlocoDoPainel, ConfigDoPainel, EscolhaDoCartao } from '../tipos'

type Config = ConfigDoPainel | null | undefined
type Papel = PapelBase | null | undefined

/**
 * One entry per id, current or old, all pointing to the same card object. An id used twice would
 * keep only the later card, so old ids must stay unique across the whole catalogue.
 */
const CARTOES: ReadonlyMap<string, CartaoDoPainel> = new Map(
  catalogoDoPainel.flatMap(cartao => [cartao.id, ...cartao.idsAntigos].map(id => [id, cartao])),
)

/** Também por um id que ele já teve. */
export const cartaoDoCatalogo = (id: unknown): CartaoDoPainel | undefined =>
  typeof id === 'string' ? CARTOES.get(id) : undefined

const escolhasDe = (config: Config): EscolhaDoCartao[] =>
  comoLista(config?.blocos).filter(
    (escolha): escolha is EscolhaDoCartao => typeof (escolha as EscolhaDoCartao)?.id === 'string',
  )

/** O catálogo inteiro com o que o cliente escolheu: primeiro os cartões que ele ordenou. */
export function blocosDoPainel(config: Config): BlocoDoPainel[] {
  // Keyed by the card's current id, so a choice saved under an old one still counts. If two
  // choices resolve to the same card, the later wins; those of unknown cards share the key
  // undefined, which is never looked up.
  const escolhas = new Map(escolhasDe(config).map(escolha => [cartaoDoCatalogo(escolha.id)?.id, escolha]))
  const ordem = comoLista(config?.ordem)
  const lugares = new Map(ordem.map((id, lugar) => [cartaoDoCatalogo(id)?.id, lugar]))
  // Cards missing from the saved order go after it, in catalogue order. With a catalogue of a, b,
  // c and an order of only b, the places are b 0, a 1 and c 3.
  const lugarDe = new Map(catalogoDoPainel.map(({ id }, i) => [id, lugares.get(id) ?? ordem.length + i]))
  return catalogoDoPainel
    .map(cartao => {
      const escolha = escolhas.get(cartao.id)
      const escolhidos = comoLista(escolha?.papeis)
      // Filtering the team's roles, not the saved ones, fixes the order and drops repeated or
      // unknown values. If none is left, the card's default roles apply.
      const papeis = papeisDaEquipe.filter(papel => escolhidos.includes(papel))
      return {
        ...cartao,
        visivel: escolha?.visivel ?? cartao.padraoLigado,
        papeis: papeis.length ? papeis : cartao.padraoPapeis,
        configurado: escolha !== undefined,
      }
    })
    .sort((a, b) => lugarDe.get(a.id)! - lugarDe.get(b.id)!)
}

/** As escolhas de cartões que já não existem. */
export const blocosOrfaos = (config: Config): string[] =>
  escolhasDe(config).flatMap(({ id }) => (cartaoDoCatalogo(id) ? [] : [id]))

export interface PorQueNaoAparece {
  /** "leitura": só mudando os direitos; "escolha": foi o cliente que quis assim. */
  tipo: 'leitura' | 'escolha'
  texto: string
}

type LeColecao = (colecao: ColecaoConhecida) => boolean

/**
 * Reading rights come first: a role without them gets "leitura" even if the card is marked for it.
 * When given, leColecao replaces the role in that test, but a missing role still ends in
 * "escolha".
 */
export function porQueNaoAparece(bloco: BlocoDoPainel, papel: Papel, leColecao?: LeColecao): PorQueNaoAparece | null {
  const recebem = papeisQueRecebem(bloco.colecoes)
  const recebe = leColecao ? bloco.colecoes.every(leColecao) : !!papel && recebem.includes(papel)
  if (!recebe) return { tipo: 'leitura', texto: `Os dados deste cartão são só de ${emLista(recebem)}.` }
  if (papel && bloco.papeis.includes(papel)) return null
  return {
    tipo: 'escolha',
    texto: `Está marcado para aparecer só para ${emLista(bloco.papeis)} (campo "Quem vê" do cartão).`,
  }
}

interface Pedido {
  config: Config
  papel: Papel
  modo: ModoDoPainel
}

/** Os cartões ligados que este papel vê, para quem não arrumou o painel. */
export const blocosVisiveis = ({ config, papel, modo }: Pedido): BlocoDoPainel[] =>
  blocosDoPainel(config).filter(
    bloco => bloco.visivel && (modo === 'tv' || !bloco.soNaTv) && !porQueNaoAparece(bloco, papel),
  )
