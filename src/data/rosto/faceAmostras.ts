/*
 * Decides whether a recognised face reading is worth keeping as one more reference for that
 * person, and puts the decision into effect on their list. A match is flattened into a stored
 * reading, its distances are judged, and the resulting decision says whether to append the reading
 * or which position it takes. Distances and references must share one order, registered face
 * first, because the decision carries only a position. The other functions convert samples to and
 * from their saved form and word how well a person is covered.
 */
import { type Descritor, descritorParaGravar } from './descritor'
import { ZONA_SEGURA } from './faceLimiar'
import type { ResultadoDoMatch } from './matchFace'

/** O rosto cadastrado e as amostras aprendidas. */
export const MAX_REFERENCIAS = 5
/**
 * With references at 0.12 and 0.3 from the reading, 0.12 falls below this and nothing is learned.
 */
const AMOSTRA_REDUNDANTE = 0.15
const FOLGA_DA_OUTRA_PESSOA = 0.2

export interface AmostraGuardada {
  d: number[]
}

export interface LeituraParaAprender {
  distanciaPessoa: number
  distanciaOutraPessoa: number
  capturaBoa: boolean
  distanciasParaAmostras: readonly number[]
}

/** Fica à espera de que a pessoa reconhecida se registre. */
export interface LeituraGuardada extends LeituraParaAprender {
  prestadorId: string
  leitura: Descritor
}

interface RostoReconhecido {
  achado: ResultadoDoMatch
  leitura: Descritor
  capturaBoa: boolean
}

export const guardarLeitura = ({ achado, leitura, capturaBoa }: RostoReconhecido): LeituraGuardada => ({
  prestadorId: achado.candidate.funcionarioId,
  leitura,
  distanciaPessoa: achado.distance,
  distanciaOutraPessoa: achado.segundaDistancia,
  distanciasParaAmostras: achado.distanciasAmostras,
  capturaBoa,
})

export interface DecisaoDeAprendizado {
  aprender: boolean
  motivo: string
  /** O lugar da referência que sai; nulo para acrescentar. */
  substituir: number | null
}

const naoAprender = (motivo: string): DecisaoDeAprendizado => ({ aprender: false, motivo, substituir: null })

export function decidirAprendizado(leitura: LeituraParaAprender): DecisaoDeAprendizado {
  const { distanciaPessoa, distanciaOutraPessoa, capturaBoa, distanciasParaAmostras: distancias } = leitura
  // Negadas, as comparações também barram o que não é número.
  if (!(distanciaPessoa <= ZONA_SEGURA)) return naoAprender('leitura não está na zona segura')
  // The person at 0.3 and someone else at 0.49 leave a gap of 0.19, so the reading is refused.
  // With nobody else known the distance is Infinity and this check passes.
  if (!(distanciaOutraPessoa - distanciaPessoa >= FOLGA_DA_OUTRA_PESSOA))
    return naoAprender('outra pessoa parecida demais nesta leitura')
  if (!capturaBoa) return naoAprender('imagem não passou no aceite de captura')
  // An empty list gives Infinity here, so it is never redundant and the reading is appended.
  const menor = Math.min(...distancias)
  if (menor < AMOSTRA_REDUNDANTE) return naoAprender('condição já coberta por uma amostra existente')
  if (distancias.length < MAX_REFERENCIAS) return { aprender: true, motivo: 'condição nova coberta', substituir: null }
  // O rosto cadastrado, no primeiro lugar, nunca sai.
  const substituir = Math.max(1, distancias.indexOf(menor))
  // For 0.3, 0.35, 0.2, 0.4, 0.33 the smallest is at position 2, which is replaced. If the
  // smallest is at position 0, position 1 goes instead, even when another sample is closer.
  return { aprender: true, motivo: 'condição nova (substitui a amostra mais redundante)', substituir }
}

export function aplicarAprendizado(
  referencias: readonly Descritor[],
  leitura: Descritor,
  { aprender, substituir }: DecisaoDeAprendizado,
): readonly Descritor[] {
  // A refusal hands back the same array; the other two paths build a new one, so the input list is
  // never changed.
  if (!aprender) return referencias
  if (substituir === null) return [...referencias, leitura]
  return referencias.map((referencia, lugar) => (lugar === substituir ? leitura : referencia))
}

export const amostrasParaGravar = (amostras: readonly Descritor[]): AmostraGuardada[] =>
  amostras.filter(amostra => amostra.length).map(amostra => ({ d: descritorParaGravar(amostra) }))

/** Aceita também as amostras guardadas como listas soltas. */
export function lerAmostras(guardadas: unknown): number[][] {
  if (!Array.isArray(guardadas)) return []
  // A null entry becomes undefined and is dropped along with empty lists; the numbers inside a
  // list are not checked.
  return guardadas
    .map(amostra => (Array.isArray(amostra) ? amostra : amostra?.d))
    .filter(numeros => Array.isArray(numeros) && numeros.length)
}

export interface ForcaDasAmostras {
  forca: 'frágil' | 'ok' | 'reforçada'
  recado: string
}

export function forcaDasAmostras(referencias: number, medianaDaPorta?: number | null): ForcaDasAmostras {
  if (referencias >= 3)
    return {
      forca: 'reforçada',
      recado: `${referencias} amostras em condições diferentes — reconhece em luz, ângulo e óculos variados.`,
    }
  if (referencias === 2)
    return { forca: 'ok', recado: '2 amostras guardadas — o reconhecimento já cobre mais de uma condição.' }
  // Strictly above: a median of 0.42 is still 'ok', 0.45 is 'frágil'.
  if (medianaDaPorta && medianaDaPorta > ZONA_SEGURA)
    return {
      forca: 'frágil',
      recado: `Só o cadastro original e as leituras da porta vêm difíceis (mediana ${medianaDaPorta.toFixed(3)}, acima de ${ZONA_SEGURA}). Vai travar em noite ruim — recapture.`,
    }
  return { forca: 'ok', recado: 'Só o cadastro original, mas as leituras da porta vêm folgadas.' }
}
