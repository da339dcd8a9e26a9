/*
 * Turns an unknown stored value into a typed free element, or null when it cannot be one.
 * normalizarElementoLivre requires a map with a valid id, builds the fields that the four kinds
 * share, then passes them with the raw map to the builder for its tipo. Numbers are clamped and
 * unknown options get defaults, so a flawed element usually survives; an unknown tipo, an unusable
 * image or an unknown icon discards it.
 */
import { ehMapa } from '@nuvem/comum/valores'
import { corOuNomeDoTema } from './cores'
import { CHAVES_DOS_FORMATOS } from './formatos'
import { ehIconeDoEstudio } from './icones'
import { normalizarEspaco } from './normalizarEspaco'
import { limitarNumero } from './numeros'
import { ehId, limparTexto, umDe } from './partesDoRegistro'
import type {
  CorDoDeck,
  ElementoLivre,
  FormaDoElemento,
  FormaLivre,
  GeometriaDoElemento,
  IconeLivre,
  ImagemLivre,
  TextoLivre,
} from './tipos'

const FORMAS_DO_ELEMENTO: readonly FormaDoElemento[] = [
  'retangulo',
  'elipse',
  'linha',
  'triangulo',
  'seta',
  'onda',
  'ondaDupla',
  'ondaLateral',
  'diagonal',
  'canto',
]

const PESOS: readonly TextoLivre['peso'][] = [400, 500, 600, 700, 800]

/**
 * Keeps the keys of TextoLivre that FormaLivre also has, minus tipo, so a required field added to
 * both types must also be supplied by normalizarComum.
 */
type ElementoComum = Omit<TextoLivre, Exclude<keyof TextoLivre, keyof FormaLivre> | 'tipo'>

export function normalizarGeometria(valor: unknown): GeometriaDoElemento {
  // A non-map becomes {}, whose fields are undefined and so take the defaults: a 300 by 120 box at
  // 100, 100. A null field differs, since Number(null) is 0: a null w is clamped to 5 and does not
  // become 300.
  const geo = ehMapa(valor) ? valor : {}
  return {
    x: limitarNumero(geo.x, -500, 1500, 100),
    y: limitarNumero(geo.y, -500, 1500, 100),
    w: limitarNumero(geo.w, 5, 2000, 300),
    h: limitarNumero(geo.h, 5, 2000, 120),
    rot: limitarNumero(geo.rot, -180, 180, 0),
  }
}

function normalizarComum(id: string, valor: Record<string, unknown>): ElementoComum {
  const comum: ElementoComum = {
    id,
    geo: normalizarGeometria(valor.geo),
    z: limitarNumero(valor.z, 0, 500, 0),
    opacidade: limitarNumero(valor.opacidade, 0, 100, 100),
    travado: valor.travado === true,
    grupo: ehId(valor.grupo) ? valor.grupo : null,
  }
  const { geoPorFormato } = valor
  if (ehMapa(geoPorFormato)) {
    // Walks the known formats, not the stored keys, so unknown keys are dropped. A truthy entry
    // that isn't a map still counts and gets the default geometry.
    const proprias = CHAVES_DOS_FORMATOS.filter(formato => geoPorFormato[formato])
    // With no format of its own, the property stays absent instead of holding an empty object.
    if (proprias.length)
      comum.geoPorFormato = Object.fromEntries(
        proprias.map(formato => [formato, normalizarGeometria(geoPorFormato[formato])]),
      )
  }
  if (valor.atras === true) comum.atras = true
  return comum
}

const corOuNada = (valor: unknown): CorDoDeck | null =>
  valor === null || valor === undefined ? null : corOuNomeDoTema(valor, 'prim')

/**
 * The weight is compared after Number, so '700' is accepted as 700, while 650 matches nothing in
 * PESOS and becomes 400.
 */
const paraTexto = (comum: ElementoComum, valor: Record<string, unknown>): TextoLivre => ({
  ...comum,
  tipo: 'texto',
  v: limparTexto(valor.v, 1500),
  tamanho: limitarNumero(valor.tamanho, 8, 400, 32),
  cor: corOuNomeDoTema(valor.cor, 'tema'),
  peso: PESOS.find(peso => peso === Number(valor.peso)) ?? 400,
  fonte: valor.fonte === 'titulo' ? 'titulo' : 'corpo',
  alinhar: umDe(valor.alinhar, ['centro', 'direita'] as const) ?? 'esquerda',
  italico: valor.italico === true,
})

function paraForma(comum: ElementoComum, valor: Record<string, unknown>): FormaLivre {
  const forma: FormaLivre = {
    ...comum,
    tipo: 'forma',
    forma: umDe(valor.forma, FORMAS_DO_ELEMENTO) ?? 'retangulo',
    preenchimento: corOuNada(valor.preenchimento),
    borda: corOuNada(valor.borda),
    espessura: limitarNumero(valor.espessura, 0, 40, 0),
    raio: limitarNumero(valor.raio, 0, 50, 0),
  }
  if (valor.cor2 !== undefined && valor.cor2 !== null) forma.cor2 = corOuNomeDoTema(valor.cor2, 'acento')
  if (valor.espelhoH === true) forma.espelhoH = true
  if (valor.espelhoV === true) forma.espelhoV = true
  return forma
}

function paraImagem(comum: ElementoComum, valor: Record<string, unknown>): ImagemLivre | null {
  const img = normalizarEspaco(valor.img)
  // normalizarEspaco also accepts texts, lists and blocks, which are refused here; a null result
  // fails the same test.
  if (img?.t !== 'imagem' && img?.t !== 'logo') return null
  return { ...comum, tipo: 'imagem', img, raio: limitarNumero(valor.raio, 0, 400, 0) }
}

const paraIcone = (comum: ElementoComum, valor: Record<string, unknown>): IconeLivre | null =>
  ehIconeDoEstudio(valor.icone)
    ? {
        ...comum,
        tipo: 'icone',
        icone: valor.icone,
        cor: corOuNomeDoTema(valor.cor, 'prim'),
        traco: limitarNumero(valor.traco, 1, 3, 2),
      }
    : null

export function normalizarElementoLivre(valor: unknown): ElementoLivre | null {
  if (!ehMapa(valor) || !ehId(valor.id)) return null
  const comum = normalizarComum(valor.id, valor)
  switch (valor.tipo) {
    case 'texto':
      return paraTexto(comum, valor)
    case 'forma':
      return paraForma(comum, valor)
    case 'imagem':
      return paraImagem(comum, valor)
    case 'icone':
      return paraIcone(comum, valor)
    default:
      return null
  }
}
