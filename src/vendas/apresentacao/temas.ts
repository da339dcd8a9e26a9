/*
 * Holds the catalogue of deck themes and turns a stored theme id, the deck's adjustments and the
 * company colour into one complete set of colours, fonts and measures. `resolverTema` picks the
 * base theme, chooses a main colour that contrasts with its background and derives the remaining
 * shades from it. `variaveisDoTema` then writes that result as CSS custom properties. The module
 * keeps no changing state, so the same arguments give the same theme.
 */
import { ehFonteDoEstudio, pilhaDaFonte } from '@/data/fontes/fontesDoEstudio'
import { contrasteEntreCores, ehCorDaMarca } from '@/data/ui/cor'
import { paletaDaMarca } from '@/shell/identidade/paleta'
import { limitarNumero } from './numeros'
import type { AjustesDoTema, EstiloDoTitulo, TemaDoDeck, TemaResolvido } from './tipos'

export const estilosDeTitulo: readonly { id: EstiloDoTitulo; nome: string }[] = [
  { id: 'simples', nome: 'Simples' },
  { id: 'sublinhado', nome: 'Sublinhado' },
  { id: 'barraLateral', nome: 'Barra ao lado' },
  { id: 'barraTopo', nome: 'Faixa no alto' },
  { id: 'bloco', nome: 'Em bloco' },
]

export const BRANCO = '#ffffff'
/**
 * Serves both as the text colour of light themes and as the dark candidate when choosing letters
 * over the main colour.
 */
export const QUASE_PRETO = '#0f172a'
/**
 * Takes the company's place when its colour is absent or is not a valid brand colour.
 */
const SEM_MARCA = '#4f46e5'

/**
 * Shared base of the light themes. Each one spreads it first and then lists its differences, so
 * moving the spread to the end of a theme would undo its own colours.
 */
const claro = {
  fundo: BRANCO,
  sup: '#f6f7f9',
  texto: QUASE_PRETO,
  texto2: '#526070',
  borda: '#dfe3e8',
  escuro: QUASE_PRETO,
}

/** O primeiro é o de quem não escolheu. */
export const temasDoDeck: readonly TemaDoDeck[] = [
  {
    ...claro,
    id: 'corporativo',
    nome: 'Corporativo',
    capa: 'marca',
    fonteTitulo: 'inter',
    fonteCorpo: 'inter',
    estiloTitulo: 'simples',
    pesoTitulo: 700,
    raio: 14,
  },
  {
    ...claro,
    id: 'editorial',
    nome: 'Editorial',
    fundo: '#fbf9f5',
    sup: '#f2eee6',
    texto: '#23201b',
    texto2: '#655e53',
    borda: '#ddd6c9',
    escuro: '#211d18',
    capa: 'escuro',
    fonteTitulo: 'fraunces',
    fonteCorpo: 'libre',
    estiloTitulo: 'simples',
    pesoTitulo: 600,
    raio: 4,
  },
  {
    ...claro,
    id: 'tecnico',
    nome: 'Técnico',
    sup: '#f3f5f7',
    texto: '#17202a',
    capa: 'escuro',
    fonteTitulo: 'archivo',
    fonteCorpo: 'ibmplex',
    estiloTitulo: 'barraLateral',
    pesoTitulo: 700,
    raio: 2,
  },
  {
    ...claro,
    id: 'acolhedor',
    nome: 'Acolhedor',
    sup: '#f7f5f2',
    texto: '#2a2622',
    texto2: '#675f57',
    borda: '#e5dfd8',
    escuro: '#2c2620',
    capa: 'marca',
    fonteTitulo: 'jakarta',
    fonteCorpo: 'jakarta',
    estiloTitulo: 'sublinhado',
    pesoTitulo: 800,
    raio: 22,
  },
  {
    ...claro,
    id: 'direto',
    nome: 'Direto',
    capa: 'marca',
    fonteTitulo: 'sora',
    fonteCorpo: 'dmsans',
    estiloTitulo: 'bloco',
    pesoTitulo: 700,
    raio: 10,
  },
  {
    ...claro,
    id: 'classico',
    nome: 'Clássico',
    texto: '#1b2430',
    texto2: '#566170',
    capa: 'escuro',
    fonteTitulo: 'sourceserif',
    fonteCorpo: 'manrope',
    estiloTitulo: 'barraTopo',
    pesoTitulo: 600,
    raio: 6,
  },
  {
    id: 'noturno',
    nome: 'Noturno',
    fundo: '#10161f',
    sup: '#1a2230',
    texto: '#f1f5f9',
    texto2: '#a9b5c4',
    borda: '#2d3848',
    escuro: '#0a0e15',
    capa: 'escuro',
    fonteTitulo: 'manrope',
    fonteCorpo: 'manrope',
    estiloTitulo: 'simples',
    pesoTitulo: 700,
    raio: 16,
  },
]

/**
 * Ids must stay unique: with a repeated id the Map would keep the later theme, while the list
 * would still show both.
 */
const temasPorId: ReadonlyMap<string, TemaDoDeck> = new Map(temasDoDeck.map(tema => [tema.id, tema]))

/**
 * Accepts `unknown` so that a value read from storage can be tested directly, and narrows it to
 * string.
 */
export const ehTemaDoDeck = (id: unknown): id is string => typeof id === 'string' && temasPorId.has(id)

/** O tema com os ajustes do deck e a cor da empresa, acertado até se ler. */
export function resolverTema(id: string, ajustes: AjustesDoTema, corDaEmpresa?: string | null): TemaResolvido {
  // An unknown id, such as one of a theme since removed, falls back to the first in the list,
  // which therefore must not be empty.
  const tema = temasPorId.get(id) ?? temasDoDeck[0]!
  const daEmpresa = ehCorDaMarca(corDaEmpresa) ? corDaEmpresa : SEM_MARCA
  // The deck's adjustment wins over the theme, and the theme over the company. Each candidate is
  // validated, so a malformed adjustment is skipped instead of blocking the next one. No theme in
  // the list sets `prim`, so without an adjustment the company colour applies.
  const pedida = [ajustes.prim, tema.prim].find(ehCorDaMarca) ?? daEmpresa
  // The scale comes from the requested colour even when `prim` ends up replaced, so the light,
  // deep and accent shades keep its hue.
  const { escala } = paletaDaMarca(pedida)
  // Below a contrast of 3 with the background, shade 600 takes over. The pale #ffe08a is replaced
  // on the white of `corporativo` but kept on the #10161f of `noturno`.
  const prim = contrasteEntreCores(pedida, tema.fundo) >= 3 ? pedida : escala[600]
  // Compares both candidate letters over the final `prim`, not over the requested colour; a tie
  // goes to white.
  const leBranco = contrasteEntreCores(prim, BRANCO) >= contrasteEntreCores(prim, QUASE_PRETO)
  // The theme is spread first so the resolved values replace its own. Adjusted fonts count only if
  // the studio has them. A radius of 0 is kept, since the test is for a finite number and not for
  // truthiness, while 90 becomes 40 and a missing one takes the theme's.
  return {
    ...tema,
    prim,
    acento: [ajustes.acento, tema.acento].find(ehCorDaMarca) ?? escala[400],
    primClaro: escala[50],
    sobrePrim: leBranco ? BRANCO : QUASE_PRETO,
    primSobreEscuro: contrasteEntreCores(escala[300], tema.escuro) >= 4.5 ? escala[300] : BRANCO,
    primProfundo: escala[800],
    fonteTitulo: ehFonteDoEstudio(ajustes.fonteTitulo) ? ajustes.fonteTitulo : tema.fonteTitulo,
    fonteCorpo: ehFonteDoEstudio(ajustes.fonteCorpo) ? ajustes.fonteCorpo : tema.fonteCorpo,
    estiloTitulo: ajustes.estiloTitulo ?? tema.estiloTitulo,
    raio: Number.isFinite(ajustes.raio) ? limitarNumero(ajustes.raio, 0, 40, tema.raio) : tema.raio,
  }
}

/** O tema como propriedades de estilo, que vão na raiz de tudo o que mostra slides. */
export const variaveisDoTema = (tema: TemaResolvido): string =>
  Object.entries({
    '--prim': tema.prim,
    '--acento': tema.acento,
    '--fundo': tema.fundo,
    '--sup': tema.sup,
    '--texto': tema.texto,
    '--texto2': tema.texto2,
    '--borda': tema.borda,
    '--escuro': tema.escuro,
    '--prim-claro': tema.primClaro,
    '--sobre-prim': tema.sobrePrim,
    '--prim-escuro': tema.primSobreEscuro,
    '--raio': `${tema.raio}px`,
    '--f-tit': pilhaDaFonte(tema.fonteTitulo),
    '--f-corpo': pilhaDaFonte(tema.fonteCorpo),
    '--peso-tit': tema.pesoTitulo,
  })
    .map(([nome, valor]) => `${nome}:${valor};`)
    .join('')
