/*
 * Works out a model's palette and the CSS background made from it. The theme gives the text,
 * border and surface colours and the model gives the background and the highlight. The names
 * returned are also the names of the frame's CSS variables, so renaming one here means renaming it
 * in the classes.
 */
import { contrasteEntreCores } from '@/data/ui/cor'
import type { AparenciaDoRelogio } from './aparencia'

const BRANCO = '#ffffff'
const QUASE_PRETO = '#0f172a'

const TEMAS = {
  escuro: {
    veu: '2,6,23',
    texto: BRANCO,
    textoSuave: '#94a3b8',
    borda: 'rgba(148,163,184,0.25)',
    superficie: '#1e293b',
  },
  claro: {
    veu: '248,250,252',
    texto: QUASE_PRETO,
    textoSuave: '#475569',
    borda: 'rgba(15,23,42,0.15)',
    superficie: '#e2e8f0',
  },
}

/**
 * Needs the `#rrggbb` form: '#2563eb' gives '37,99,235'.
 */
const canais = (cor: string): string => [1, 3, 5].map(i => Number.parseInt(cor.slice(i, i + 2), 16)).join(',')

export function coresDoRelogio({ tema, fundo, corDestaque }: AparenciaDoRelogio) {
  // `veu` stays out of the palette because it is bare channels, useful only once an opacity joins
  // them.
  const { veu, ...doTema } = TEMAS[tema]
  // On a tie, white wins.
  const brancoSeLe = contrasteEntreCores(BRANCO, corDestaque) >= contrasteEntreCores(QUASE_PRETO, corDestaque)
  return {
    ...doTema,
    fundo: fundo.tipo === 'degrade' ? `linear-gradient(${fundo.angulo}deg, ${fundo.cor}, ${fundo.cor2})` : fundo.cor,
    pelicula: fundo.tipo === 'imagem' ? `rgba(${veu},${fundo.pelicula / 100})` : null,
    textoFraco: '#64748b',
    destaque: corDestaque,
    destaqueSuave: `rgba(${canais(corDestaque)},0.18)`,
    textoDoDestaque: brancoSeLe ? BRANCO : QUASE_PRETO,
  }
}

/** O `background` inteiro da tela: a cor ou o degradê e, com foto, ela e o véu por cima. */
export function fundoDoRelogio(aparencia: AparenciaDoRelogio): string {
  const { fundo, pelicula } = coresDoRelogio(aparencia)
  if (!pelicula) return fundo
  // The veil is a gradient from one colour to itself because CSS takes a plain colour only in the
  // last layer. `fundo`, in that last place, shows while the photo loads or if it fails.
  return `linear-gradient(${pelicula}, ${pelicula}), url("${aparencia.fundo.imagemUrl}") center / cover no-repeat ${fundo}`
}
