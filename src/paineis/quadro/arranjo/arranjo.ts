import { comoLista } from '@nuvem/comum/valores'
import type { ColecaoConhecida } from '@/sessao/permissoes/dados'
import { papeisDaEquipe } from '@/sessao/permissoes/papeis'
import type { PapelBase } from '@/sessao/tipos'
import { larguraDoFormato } from '../formatos'
import { periodosDoPainel } from '../periodos'
import type { AlturaDaPeca, BlocoDoPainel, ConfigDoPainel, MontagemDoPainel, PecaDoPainel } from '../tipos'
import { blocosDoPainel, cartaoDoCatalogo, porQueNaoAparece } from './blocos'
import { empresaDaPeca, idDaPeca, idDoCartao } from './idDaPeca'
import { largurasDaPeca } from './larguras'

export const MAIOR_TITULO = 60
export const MAIOR_ASSUNTO = 40
const ALTURAS: readonly AlturaDaPeca[] = ['auto', 'baixa', 'media', 'alta']

const texto = (valor: unknown, maximo: number): string =>
  typeof valor === 'string' ? valor.trim().slice(0, maximo).trim() : ''

const umDe = <T>(valor: unknown, aceitos: readonly T[]): T | undefined => aceitos.find(aceito => aceito === valor)

/** Uma peça como se pode usar, ou nulo se não é de nenhum cartão. */
export function normalizarPeca(valor: unknown): PecaDoPainel | null {
  const guardada = (valor ?? {}) as Partial<Record<keyof PecaDoPainel, unknown>>
  if (typeof guardada.id !== 'string') return null
  const id = guardada.id.trim()
  const cartao = cartaoDoCatalogo(idDoCartao(id))
  if (!cartao || cartao.soNaTv) return null
  const titulo = texto(guardada.titulo, MAIOR_TITULO)
  const secao = texto(guardada.secao, MAIOR_ASSUNTO)
  const periodo = cartao.aceitaPeriodo && umDe(guardada.periodo, periodosDoPainel)
  return {
    id: idDaPeca(cartao.id, cartao.separaPorEmpresa ? empresaDaPeca(id) : ''),
    largura: umDe(guardada.largura, largurasDaPeca) ?? larguraDoFormato(cartao.formato),
    altura: umDe(guardada.altura, ALTURAS) ?? 'auto',
    ...(titulo && { titulo }),
    ...(secao && { secao }),
    ...(periodo && { periodo }),
  }
}

/** Cada peça uma vez: é pelo id dela que a tela a acha. */
function lerPecas(valor: unknown): PecaDoPainel[] {
  const pecas = comoLista(valor).flatMap(peca => normalizarPeca(peca) ?? [])
  return [...new Map(pecas.toReversed().map(peca => [peca.id, peca])).values()].toReversed()
}

/** O arranjo guardado, pronto para usar; nulo para quem ainda não arrumou o seu painel. */
export function lerArranjo(valor: unknown): MontagemDoPainel | null {
  const { geral, papeis } = (valor ?? {}) as Partial<Record<keyof MontagemDoPainel, unknown>>
  if (!Array.isArray(geral)) return null
  const proprios = (papeis ?? {}) as Partial<Record<PapelBase, unknown>>
  return {
    geral: lerPecas(geral),
    papeis: Object.fromEntries(
      papeisDaEquipe.flatMap(papel => (Array.isArray(proprios[papel]) ? [[papel, lerPecas(proprios[papel])]] : [])),
    ),
  }
}

const pecaDoBloco = ({ id, formato }: Pick<BlocoDoPainel, 'id' | 'formato'>): PecaDoPainel => ({
  id,
  largura: larguraDoFormato(formato),
  altura: 'auto',
})

/** De onde parte quem vai arrumar o painel pela primeira vez: o que já se via. */
export const arranjoPadrao = (config: ConfigDoPainel | null | undefined): MontagemDoPainel => ({
  geral: blocosDoPainel(config)
    .filter(({ visivel, soNaTv }) => visivel && !soNaTv)
    .map(pecaDoBloco),
  papeis: {},
})

interface PedidoDasPecas {
  arranjo: MontagemDoPainel
  config: ConfigDoPainel | null | undefined
  papel: PapelBase | null | undefined
  leColecao?: (colecao: ColecaoConhecida) => boolean
}

/** As peças que este papel vê: as do painel próprio dele ou, sem um, as do geral. */
export function pecasDoArranjo({ arranjo, config, papel, leColecao }: PedidoDasPecas) {
  const blocos = new Map(blocosDoPainel(config).map(bloco => [bloco.id, bloco]))
  return ((papel && arranjo.papeis[papel]) || arranjo.geral).flatMap(peca => {
    // Posta no painel, está ligada: `visivel` é de quem não o arrumou.
    const bloco = blocos.get(idDoCartao(peca.id))
    return bloco && !porQueNaoAparece(bloco, papel, leColecao) ? [{ bloco, peca }] : []
  })
}

export interface SecaoDoArranjo<P> {
  secao?: string
  pecas: P[]
}

/** Um grupo para cada assunto, na ordem da lista. O que foi posto longe dele abre outro: nada sai do lugar. */
export function secoesDoArranjo<P extends Pick<PecaDoPainel, 'secao'>>(pecas: readonly P[]): SecaoDoArranjo<P>[] {
  const secoes: SecaoDoArranjo<P>[] = []
  for (const peca of pecas) {
    const ultima = secoes.at(-1)
    if (ultima && ultima.secao === peca.secao) ultima.pecas.push(peca)
    else secoes.push({ secao: peca.secao, pecas: [peca] })
  }
  return secoes
}
