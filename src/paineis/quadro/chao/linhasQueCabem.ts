import { noIntervalo } from '@/data/texto/numeros'
import type { ModoDoPainel } from './usePainel'

/** Na tela conta a altura da janela, em que os cartões rolam; na televisão, a do próprio cartão, que não rola. */
const MEDIDAS: Readonly<Record<ModoDoPainel, { fora: number; linha: number; min: number; max: number }>> = {
  tela: { fora: 200, linha: 140, min: 3, max: 8 },
  tv: { fora: 96, linha: 44, min: 1, max: 40 },
}

export function linhasQueCabem(altura: number, modo: ModoDoPainel): number {
  const { fora, linha, min, max } = MEDIDAS[modo]
  return noIntervalo(Math.floor((altura - fora) / linha), min, max)
}
