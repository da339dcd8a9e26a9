/*
 * Turns a theme into CSS variables and puts them on the root element of the page. The palette
 * reuses the names of the stylesheet's own colours, so existing classes change colour without
 * being edited; the field app's own parts get separate --campo- names. vestirTema applies the
 * whole set and returns the function that undoes it.
 */
import { misturarCores } from '@/data/ui/cor'
import type { CoresDoTema, TemaDoCampo } from '../aparencia/tema'

/** As da folha de estilo que as telas já usam: trocadas na raiz, elas vestem o tema sem saber dele. */
function paletaDoTema({ cor }: TemaDoCampo): Record<string, string> {
  // Builds a state family from a letter colour and a background: 50 and 100 are the background,
  // 200 and 300 mix the letter colour with the card, and 600 upwards are the letter colour. Steps
  // 400 and 500 are not set here.
  const estado = (nome: string, letra: string, fundo: string): Record<string, string> => ({
    [`${nome}-50`]: fundo,
    [`${nome}-100`]: fundo,
    [`${nome}-200`]: misturarCores(cor.cartao, letra, 0.3),
    [`${nome}-300`]: misturarCores(cor.cartao, letra, 0.45),
    ...Object.fromEntries([600, 700, 800, 900, 950].map(tom => [`${nome}-${tom}`, letra])),
  })
  // These names stand for roles, not literal colours: white is the card and slate-900 the text, so
  // in a dark theme white may be dark. Whatever needs real white must write #ffffff, as the
  // banners do.
  return {
    white: cor.cartao,
    'slate-50': cor.cartao2,
    'slate-100': misturarCores(cor.cartao2, cor.texto, 0.05),
    'slate-200': cor.borda,
    'slate-300': misturarCores(cor.borda, cor.texto, 0.18),
    'slate-400': misturarCores(cor.suave2, cor.borda, 0.3),
    'slate-500': cor.suave2,
    'slate-600': cor.suave,
    'slate-700': misturarCores(cor.suave, cor.texto, 0.5),
    'slate-800': misturarCores(cor.suave, cor.texto, 0.8),
    'slate-900': cor.texto,
    'slate-950': cor.texto,
    'marca-50': cor.acentoFundo,
    'marca-100': misturarCores(cor.acentoFundo, cor.acento, 0.1),
    'marca-200': misturarCores(cor.cartao, cor.acento, 0.35),
    'marca-300': misturarCores(cor.cartao, cor.acento, 0.55),
    'marca-400': misturarCores(cor.cartao, cor.acento, 0.75),
    'marca-500': cor.acento,
    'marca-600': cor.acento,
    'marca-700': cor.acentoForte,
    'marca-800': cor.acentoForte,
    'marca-900': cor.acentoForte,
    ...estado('emerald', cor.ok, cor.okFundo),
    ...estado('amber', cor.aviso, cor.avisoFundo),
    ...estado('red', cor.erro, cor.erroFundo),
  }
}

/** No alto da moldura, os cinzas do escritório são tons do topo. */
const tonsDoTopo = ({ cor: { topo, topoTexto } }: TemaDoCampo): Record<string, string> => ({
  '--campo-topo-50': misturarCores(topo, topoTexto, 0.08),
  '--campo-topo-100': misturarCores(topo, topoTexto, 0.14),
  '--campo-topo-200': misturarCores(topo, topoTexto, 0.18),
  '--campo-topo-300': misturarCores(topo, topoTexto, 0.35),
})

/**
 * Theme key on the left, CSS name on the right. satisfies rejects a key that CoresDoTema lacks,
 * yet keeps the exact keys that the cast in variaveisDoTema relies on.
 */
const PROPRIAS = {
  fundo: 'fundo',
  acentoTexto: 'acento-texto',
  topo: 'topo',
  topoTexto: 'topo-texto',
  topoSuave: 'topo-suave',
  barra: 'barra',
  barraTexto: 'barra-texto',
  barraAtivo: 'barra-ativo',
  borda: 'borda',
} satisfies Partial<Record<keyof CoresDoTema, string>>

export function variaveisDoTema(tema: TemaDoCampo): Record<string, string> {
  const daPaleta = Object.entries(paletaDoTema(tema)).map(([nome, valor]) => [`--color-${nome}`, valor])
  const proprias = Object.entries(PROPRIAS).map(([chave, nome]) => [
    `--campo-${nome}`,
    tema.cor[chave as keyof typeof PROPRIAS],
  ])
  // The medium radius stops at 10: a raio of 16 gives 16px and 10px, while a raio of 6 gives 6px
  // for both.
  return {
    ...Object.fromEntries([...daPaleta, ...proprias]),
    ...tonsDoTopo(tema),
    '--campo-sombra': tema.sombra,
    '--radius-lg': `${tema.raio}px`,
    '--radius-md': `${Math.min(tema.raio, 10)}px`,
  }
}

/** Veste a página inteira, com as janelas que abrem por cima dela. Devolve como tirar. */
export function vestirTema(tema: TemaDoCampo): () => void {
  const { classList, style } = document.documentElement
  const variaveis = Object.entries(variaveisDoTema(tema))
  const classes = ['app-de-campo', ...(tema.escura ? ['noturno'] : [])]
  const barraDoNavegador = document.querySelector<HTMLMetaElement>('meta[name="theme-color"]')
  // Read before the colour is overwritten, as it is what the undo function puts back. It is
  // undefined when the page has no such meta tag.
  const corDeAntes = barraDoNavegador?.content
  classList.add(...classes)
  for (const [nome, valor] of variaveis) style.setProperty(nome, valor)
  if (barraDoNavegador) barraDoNavegador.content = tema.cor.topo
  // Undoing removes the variables instead of restoring earlier values. Take one theme off before
  // putting on the next: undoing the first afterwards would strip the second, since both use the
  // same names.
  return () => {
    classList.remove(...classes)
    for (const [nome] of variaveis) style.removeProperty(nome)
    if (barraDoNavegador && corDeAntes !== undefined) barraDoNavegador.content = corDeAntes
  }
}
