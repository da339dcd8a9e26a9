import type { ConfirmacaoFacial } from '../tiposDoMaterial'

/** O que saiu da janela da câmera. Fica no formulário até ele gravar. */
export interface ResultadoDoPasso {
  /** Ausente quando só se pediu a foto. */
  confirmacao?: ConfirmacaoFacial
  /** Como endereço de dados. */
  foto: string | null
  motivoSemFoto?: string
}

export interface EstadoDaConferenciaFacial {
  /** Leituras da pessoa esperada, uma atrás da outra. */
  seguidas: number
  /** Leituras que não foram dela, em toda a janela. */
  ruins: number
  melhorAoEsperado: number | null
}

export interface LeituraConferida {
  identificado: string | null
  esperado: string
  distancia: number | null
  aoEsperado: number | null
  necessarias: number
}

export interface VereditoDaConferencia {
  resultado: 'confere' | 'nao-confere'
  distancia: number | null
}

export const SEM_LEITURAS: EstadoDaConferenciaFacial = { seguidas: 0, ruins: 0, melhorAoEsperado: null }

/** Dez segundos diante da câmera: quem não conferiu até aí segue com a foto. */
export const LIMITE_DE_LEITURAS_RUINS = 8
const MAIS_EXIGENTE = 3

const ehNumero = (valor: number | null): valor is number => Number.isFinite(valor)

export function passoDaConferenciaFacial(
  { seguidas, ruins, melhorAoEsperado }: EstadoDaConferenciaFacial,
  { identificado, esperado, distancia, aoEsperado, necessarias }: LeituraConferida,
): { estado: EstadoDaConferenciaFacial; veredito: VereditoDaConferencia | null } {
  const melhor = ehNumero(aoEsperado) ? Math.min(melhorAoEsperado ?? Infinity, aoEsperado) : melhorAoEsperado
  if (identificado && identificado === esperado) {
    const estado = { seguidas: seguidas + 1, ruins, melhorAoEsperado: melhor }
    const bastam = Number.isInteger(necessarias) && necessarias > 0 ? necessarias : MAIS_EXIGENTE
    return { estado, veredito: estado.seguidas >= bastam ? { resultado: 'confere', distancia } : null }
  }
  const estado = { seguidas: 0, ruins: ruins + 1, melhorAoEsperado: melhor }
  const desistir = estado.ruins >= LIMITE_DE_LEITURAS_RUINS
  return { estado, veredito: desistir ? { resultado: 'nao-confere', distancia: melhor } : null }
}
