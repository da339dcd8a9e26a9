import { criarSorteio } from '@/data/demonstracao/sorteio'
import { type Descritor, descritorParaGravar, TAMANHO_DO_DESCRITOR } from '@/data/rosto/descritor'

/**
 * Números sorteados, a uma distância dada de outro descritor. Sem ele, ficam a uns 0,8 uns dos outros, como pessoas
 * diferentes, e longe de qualquer rosto de verdade.
 */
export function descritorDeExemplo(semente: string, origem: Descritor = [], distancia = 0.57): number[] {
  const sorteio = criarSorteio(`rosto ${semente}`)
  const rumo = Array.from({ length: TAMANHO_DO_DESCRITOR }, () => sorteio.inteiro(-1000, 1000))
  const escala = distancia / Math.hypot(...rumo)
  return descritorParaGravar(rumo.map((passo, i) => (origem[i] ?? 0) + passo * escala))
}
