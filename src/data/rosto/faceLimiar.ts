/** A maior distância em que um rosto ainda é o de alguém. */
export const LIMIAR_IDENTIDADE = 0.5
/** Quanto a segunda pessoa mais parecida tem de ficar atrás da primeira. */
export const MARGEM_AMBIGUIDADE = 0.1
export const ZONA_SEGURA = 0.42
export const CONVITE_FORTE_ATE = 0.4
export const MARGEM_COM_CPF = 0.05
/** A maior distância entre as duas leituras de um cadastro. */
export const CONCORDANCIA_DAS_LEITURAS = 0.35
/** Mais longe que isto do rosto cadastrado, o rosto novo parece o de outra pessoa. */
export const LIMIAR_DE_RECADASTRO = 0.45

/** Quantas leituras seguidas da mesma pessoa a identificam. */
export const leiturasNecessarias = (distancia: number): 2 | 3 => (distancia <= ZONA_SEGURA ? 2 : 3)

/** "fraca": a pessoa completa a confirmação com o CPF. */
export type VereditoDoConvite = 'recusa' | 'forte' | 'fraca'

export function vereditoDoConvite(distancia: number, margem: number): VereditoDoConvite {
  if (!(distancia <= LIMIAR_IDENTIDADE && margem >= MARGEM_COM_CPF)) return 'recusa'
  return distancia <= CONVITE_FORTE_ATE && margem >= MARGEM_AMBIGUIDADE ? 'forte' : 'fraca'
}
