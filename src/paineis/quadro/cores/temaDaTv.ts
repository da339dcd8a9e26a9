/*
 * Turns a panel's colour settings and the brand colour into a full television palette, and that
 * palette into CSS variables and chart styles. The theme is settled first, then the background,
 * then whether light or dark text reads better on it; the card, the accent and the softer shades
 * follow in that order, each relying on the one before. Chosen colours pass through normalizarCor,
 * so an unreadable one gives way to a default. Nothing is stored between calls.
 */
import type { CSSProperties } from 'react'
import { contrasteEntreCores, corComContraste, misturarCores, normalizarCor } from '@/data/ui/cor'
import type { EstiloDoGrafico, TomDoGrafico } from '@/data/ui/graficos/estiloDoGrafico'
import type { ConfigDoPainel, TemaDaTv } from '../tipos'

type Config = ConfigDoPainel | null | undefined
type Cor = string | null | undefined

const BRANCO = '#ffffff'
const PRETO = '#000000'
export const fundoPadraoDaTv = '#0b0c0f'
const FUNDO_CLARO = '#eef0f3'

const paletaEscuraDaTv = {
  texto: '#eceef1',
  texto2: '#b8bec7',
  texto3: '#8e95a1',
  bom: '#3fb68b',
  atencao: '#f2a93b',
  ruim: '#f2555a',
  destaque: '#5b8def',
}
const paletaClaraDaTv: typeof paletaEscuraDaTv = {
  texto: '#111827',
  texto2: '#4b5563',
  texto3: '#6b7280',
  bom: '#15803d',
  atencao: '#d97706',
  ruim: '#dc2626',
  destaque: '#2563eb',
}

const TEMAS: readonly TemaDaTv[] = ['escuro', 'claro', 'marca', 'livre']
/**
 * A saved background equal to one of these does not count as a choice, so by itself it does not
 * switch the theme to 'livre'.
 */
const FUNDOS_QUE_NINGUEM_ESCOLHEU: readonly string[] = [fundoPadraoDaTv, FUNDO_CLARO]

/**
 * An explicit, known theme wins, except 'livre' without a readable background, which becomes
 * 'escuro'. With no known theme the background decides: '#336699' gives 'livre', while '#0b0c0f'
 * or nothing gives 'escuro'.
 */
export function escolherTemaDaTv(config: Config): TemaDaTv {
  const { temaTv, fundoTv } = config?.cores ?? {}
  const fundo = normalizarCor(fundoTv)
  const tema = TEMAS.find(um => um === temaTv)
  if (tema) return tema === 'livre' && !fundo ? 'escuro' : tema
  return fundo && !FUNDOS_QUE_NINGUEM_ESCOLHEU.includes(fundo) ? 'livre' : 'escuro'
}

/** O cartão se afasta do texto mais apagado até ele se ler do outro lado da sala. */
function cartaoLegivel(cartao: string, textoApagado: string, claro: boolean): string {
  let cor = cartao
  // Each step mixes the colour already mixed, so the shifts add up: 5% after the first, then 10%
  // of what remains, about 14.5% in all. A card that already reaches 4.5 is returned unchanged,
  // and the step limit ends the loop in any case.
  for (let passo = 1; passo <= 19 && contrasteEntreCores(textoApagado, cor) < 4.5; passo++)
    cor = misturarCores(cor, claro ? BRANCO : PRETO, passo / 20)
  return cor
}

function fundoDoTema(tema: TemaDaTv, fundoTv: unknown, marca: string | null): string {
  if (tema === 'claro') return FUNDO_CLARO
  if (tema === 'marca' && marca) return misturarCores(fundoPadraoDaTv, marca, 0.2)
  return (tema === 'livre' && normalizarCor(fundoTv)) || fundoPadraoDaTv
}

export function paletaDaTv(config: Config, corDaMarca: Cor) {
  const cores = config?.cores ?? {}
  // The brand set in the panel goes before the one passed in; if it cannot be read, the argument
  // is still tried.
  const marca = normalizarCor(cores.marca) ?? normalizarCor(corDaMarca)
  const escolhido = escolherTemaDaTv(config)
  // Without a readable brand the mode itself changes, so the returned modo agrees with the default
  // background that is used.
  const modo = escolhido === 'marca' && !marca ? 'escuro' : escolhido
  const fundo = fundoDoTema(modo, cores.fundoTv, marca)
  // The background decides the text, not the theme's name: a pale 'livre' background gets the
  // light palette, a deep one the dark palette.
  const claro = contrasteEntreCores(paletaClaraDaTv.texto, fundo) > contrasteEntreCores(paletaEscuraDaTv.texto, fundo)
  const paleta = claro ? paletaClaraDaTv : paletaEscuraDaTv
  // On a light background the card goes 72% of the way to white, on a dark one only 4.5%: #0b0c0f
  // becomes about #16171a. The faintest text is the one passed on, since it is the hardest to
  // read.
  const cartao = cartaoLegivel(
    modo === 'claro' ? BRANCO : misturarCores(fundo, BRANCO, claro ? 0.72 : 0.045),
    paleta.texto3,
    claro,
  )
  // Shades are taken from the finished card, towards black when light and towards white when dark,
  // so borders and tracks stay visible on both.
  const doCartao = (fracao: number) => misturarCores(cartao, claro ? PRETO : BRANCO, fracao)
  // A chosen accent is used as it is; only the brand colour is adjusted for contrast, and that
  // needs the final card.
  const destaque = normalizarCor(cores.destaqueTv) ?? (marca ? corComContraste(marca, cartao) : paleta.destaque)
  const { texto, texto2, texto3 } = paleta
  const densidade: 'compacta' | 'confortavel' = cores.densidadeTv === 'compacta' ? 'compacta' : 'confortavel'
  return {
    modo,
    claro,
    fundo,
    cartao,
    texto,
    texto2,
    texto3,
    destaque,
    densidade,
    borda: doCartao(claro ? 0.11 : 0.08),
    trilho: doCartao(0.07),
    neutro: doCartao(0.2),
    serie: [destaque, ...[0.62, 0.36, 0.18].map(fracao => misturarCores(cartao, texto, fracao))],
    bom: normalizarCor(cores.bom) ?? paleta.bom,
    atencao: normalizarCor(cores.atencao) ?? paleta.atencao,
    ruim: normalizarCor(cores.ruim) ?? paleta.ruim,
  }
}

export type PaletaDaTv = ReturnType<typeof paletaDaTv>

/**
 * Each name becomes a variable, such as '--tv-fundo'. The satisfies clause makes a name that is
 * not in the palette a type error.
 */
const NAS_VARIAVEIS = [
  'fundo',
  'cartao',
  'borda',
  'texto',
  'texto2',
  'texto3',
  'trilho',
  'destaque',
  'bom',
  'atencao',
  'ruim',
] as const satisfies readonly (keyof PaletaDaTv)[]

/** Para o elemento que contém a parede inteira. */
export const variaveisDaTv = (paleta: PaletaDaTv): CSSProperties => ({
  ...Object.fromEntries(NAS_VARIAVEIS.map(nome => [`--tv-${nome}`, paleta[nome]])),
  ...(paleta.densidade === 'compacta'
    ? { '--tv-px': '1rem', '--tv-py': '0.75rem' }
    : { '--tv-px': '1.25rem', '--tv-py': '1rem' }),
  colorScheme: paleta.claro ? 'light' : 'dark',
})

const TONS: readonly TomDoGrafico[] = ['bom', 'atencao', 'ruim', 'neutro']

/** O que os cartões passam aos gráficos, na tela e na televisão. */
export function estiloDosGraficos({
  config,
  corDaMarca,
  tv,
}: {
  config: Config
  corDaMarca: Cor
  tv: boolean
}): EstiloDoGrafico {
  const cores = config?.cores ?? {}
  const marca = cores.marca || corDaMarca || undefined
  // Off the television, tones without a chosen colour are left out altogether rather than set to
  // undefined.
  if (!tv)
    return {
      escuro: false,
      corDaMarca: marca,
      cores: Object.fromEntries(TONS.flatMap(tom => (cores[tom] ? [[tom, cores[tom]]] : []))),
    }
  const { texto, texto2, texto3, trilho, destaque, cartao, atencao, ruim, serie, neutro } = paletaDaTv(
    config,
    corDaMarca,
  )
  return {
    escuro: true,
    corDaMarca: marca,
    corDoTexto: texto,
    cores: {
      // Numa parede em que quase tudo vai bem, o verde em toda parte cansaria.
      bom: normalizarCor(cores.bom) ?? destaque,
      neutro: normalizarCor(cores.neutro) ?? neutro,
      atencao,
      ruim,
      serie,
    },
    tema: { texto, texto2, texto3, trilho, destaque, cartao },
  }
}
