/*
 * Asks the server to activate each redone face, one person at a time, and returns the sentence
 * that reports the result.
 */
import type { Prestador } from '@/cadastro/prestador'
import { acaoDoPrestador } from './acaoDoPrestador'

export async function ativarRostosRefeitos(refeitos: readonly Prestador[]): Promise<string> {
  // The first counts answers received, the second only those in which the server really switched
  // the face.
  let [feitos, ativados] = [0, 0]
  for (const { id } of refeitos) {
    // A failed call becomes null and stops the loop. If the third of 5 fails, the error says 2 of
    // 5, and those two are not undone.
    const resposta = await acaoDoPrestador({ acao: 'ativarRosto', prestadorId: id }).catch(() => null)
    if (!resposta)
      throw new Error(`Consegui ativar ${feitos} de ${refeitos.length}. Tente de novo para os que faltaram.`)
    feitos++
    if ('ativou' in resposta && resposta.ativou) ativados++
  }
  return ativados
    ? `${ativados} rosto(s) ativado(s) — já valem no próximo check-in.`
    : 'Nada a ativar: o rosto que está em uso é mais novo.'
}
