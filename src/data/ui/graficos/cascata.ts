import { larguraDoTexto } from './medidas'

export interface PassoDaCascata {
  rotulo: string
  curto?: string
  valorCentavos: number
  /** Um total mostra a soma até ali; o resto, que não é entrada, é saída. */
  tipo: 'entrada' | 'total' | (string & {})
}

export interface TrechoDaCascata {
  passo: PassoDaCascata
  de: number
  ate: number
}

/** De onde a onde vai cada barra: os passos andam a partir da soma, os totais saem do zero. */
export function trechosDaCascata(passos: readonly PassoDaCascata[]): TrechoDaCascata[] {
  let soma = 0
  return passos.map(passo => {
    if (passo.tipo === 'total') return { passo, de: 0, ate: passo.valorCentavos }
    const de = soma
    soma += passo.valorCentavos
    return { passo, de, ate: soma }
  })
}

const ESPACO_DO_ROTULO = 44
const ESPACO_DO_ROTULO_VIRADO = 21
export const CORPO_DO_ROTULO = 10.5
export const VIRADA_EM_GRAUS = 32

export interface RotulosDaCascata {
  textos: string[]
  virados: boolean
  altura: number
  comRotulo: Set<number>
}

/** Os nomes inteiros se couberem; senão os curtos; e, se nem eles, virados. */
export function rotulosDaCascata(passos: readonly PassoDaCascata[], vaga: number): RotulosDaCascata {
  const cabem = (textos: string[]) => textos.every(texto => larguraDoTexto(texto, CORPO_DO_ROTULO) <= vaga - 3)
  const inteiros = passos.map(({ rotulo }) => rotulo)
  const textos = cabem(inteiros) ? inteiros : passos.map(({ rotulo, curto }) => curto || rotulo)
  const virados = !cabem(textos)
  const maior = Math.max(0, ...textos.map(texto => larguraDoTexto(texto, CORPO_DO_ROTULO)))
  const altura = virados ? Math.ceil(16 + maior * Math.sin((VIRADA_EM_GRAUS * Math.PI) / 180)) : 24
  const pulo = Math.max(1, Math.ceil((virados ? ESPACO_DO_ROTULO_VIRADO : ESPACO_DO_ROTULO) / vaga))
  const ultimo = passos.length - 1
  const comRotulo = new Set(
    passos.map((_, i) => i).filter(i => i === 0 || i === ultimo || (i % pulo === 0 && ultimo - i >= pulo)),
  )
  return { textos, virados, altura, comRotulo }
}
