/*
 * Rebuilds the content of a slot from unknown data, with t choosing the branch. Each result is a
 * new object holding just the fields of its kind, so stray keys are lost. Lists go item by item
 * through normalizarItem and images through normalizarImagem, and null means the value is
 * unusable.
 */
import { ehMapa } from '@nuvem/comum/valores'
import { ehIconeDoEstudio } from './icones'
import { limitarNumero } from './numeros'
import { ehId, limparTexto, osPrimeiros } from './partesDoRegistro'
import type { ImagemNoSlide, ItemDaLista, ValorDoEspaco } from './tipos'

export const MAX_ITENS_DA_LISTA = 24

const ID_DO_BLOCO = /^[\w.-]{1,80}$/

function normalizarItem(valor: unknown): ItemDaLista | null {
  const { titulo, texto, icone, marca, img } = ehMapa(valor) ? valor : {}
  const item: ItemDaLista = { titulo: limparTexto(titulo, 300), texto: limparTexto(texto, 1200) }
  if (ehIconeDoEstudio(icone)) item.icone = icone
  const marcaLimpa = limparTexto(marca, 24)
  if (marcaLimpa) item.marca = marcaLimpa
  if (ehId(img)) item.img = img
  // The trim serves this test alone: an item with just ' ' as its title is dropped, but a kept
  // title retains its spaces.
  const temAlgo = item.titulo.trim() || item.texto.trim() || item.icone || item.marca || item.img
  return temAlgo ? item : null
}

function normalizarImagem({ id, ajuste, foco }: Record<string, unknown>): ImagemNoSlide | null {
  if (!ehId(id)) return null
  const imagem: ImagemNoSlide = { t: 'imagem', id, ajuste: ajuste === 'conter' ? 'conter' : 'cobrir' }
  // A pair such as [120, 'x'] becomes [100, 50]; other shapes leave foco unset.
  if (Array.isArray(foco) && foco.length === 2)
    imagem.foco = [limitarNumero(foco[0], 0, 100, 50), limitarNumero(foco[1], 0, 100, 50)]
  return imagem
}

export function normalizarEspaco(valor: unknown): ValorDoEspaco | null {
  if (!ehMapa(valor)) return null
  const { t, id } = valor
  switch (t) {
    case 'texto':
      return { t, v: limparTexto(valor.v) }
    case 'bloco':
    case 'blocoLista':
      return typeof id === 'string' && ID_DO_BLOCO.test(id) ? { t, id } : null
    case 'lista':
      // The cut comes before empty items are filtered out, so a 25th item never fills a gap.
      return { t, itens: osPrimeiros(valor.itens, MAX_ITENS_DA_LISTA, normalizarItem) }
    case 'imagem':
      return normalizarImagem(valor)
    case 'logo':
    case 'vazio':
      return { t }
    default:
      return null
  }
}
