/*
 * Compares the camera frame with the stored face of the person whose CPF was typed, and looks for
 * a lookalike only when the two do not match.
 */
import { type Descritor, emTresCasas, faceDistance } from '@/data/rosto/descritor'
import { getFaceDescriptor } from '@/data/rosto/face'
import { lerAmostras } from '@/data/rosto/faceAmostras'
import { LIMIAR_IDENTIDADE } from '@/data/rosto/faceLimiar'
import { type CandidatoDoRosto, matchFace } from '@/data/rosto/matchFace'
import type { BiometriaFacial } from '@/ponto/tipos'
import { type ConferenciaNaPorta, vereditoDaFoto } from './fotoProva'

/**
 * The closest reference decides, so one good sample is enough. The assertion on descriptor holds
 * because the caller picks only rows that have one.
 */
const menorDistancia = (leitura: Descritor, { descriptor, amostras }: BiometriaFacial): number =>
  Math.min(...[descriptor!, ...lerAmostras(amostras)].map(referencia => faceDistance(leitura, referencia)))

/** Se quem está na câmera é a pessoa do CPF digitado. Nunca falha: o registro não espera por isto. */
export async function conferirFotoDoCpf(
  quadro: HTMLCanvasElement | null,
  pessoaId: string,
  rostos: readonly BiometriaFacial[],
  candidatos: readonly CandidatoDoRosto[],
): Promise<ConferenciaNaPorta> {
  const rosto = rostos.find(r => r.funcionarioId === pessoaId && r.ativo && r.descriptor)
  try {
    const leitura = quadro && (await getFaceDescriptor(quadro))?.descriptor
    const distancia = rosto && leitura ? menorDistancia(leitura, rosto) : null
    const veredito = vereditoDaFoto(distancia, !!rosto, LIMIAR_IDENTIDADE)
    // Leaves the person out, so pareceCom can only name somebody else.
    const outros = candidatos.filter(({ funcionarioId }) => funcionarioId !== pessoaId)
    const parecido = veredito === 'nao_confere' && leitura ? matchFace(leitura, outros) : null
    return {
      veredito,
      distancia: distancia === null ? null : emTresCasas(distancia),
      pareceCom: parecido?.candidate.nome ?? null,
    }
  } catch {
    // A failure in detection or comparison gives the same answer as a frame with no face, so the
    // caller needs no error path.
    return { veredito: 'sem_rosto', distancia: null, pareceCom: null }
  }
}
