/*
 * Asks the server function for the street path of GPS lines and hands back null, or leaves the id
 * out, when the caller should draw its own line. Single trails and batches both go through
 * `perguntar`, which turns a failed call into a reason instead of a rejection. Raw readings are
 * cleaned before they are sent; `encaixarLinha` expects that to be done already.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import type { LeituraDePosicao, Posicao } from '../posicao'
import { limparTrilha } from '../rastro'

type AoFalhar = (motivo: string) => void

const AO_MESMO_TEMPO = 3

const encaixarNasVias = noServidor<typeof import('./servidor/encaixarNasVias.funcao')>('encaixarNasVias')

async function perguntar(
  linha: readonly Posicao[],
  semResposta: string,
): Promise<{ caminho?: Posicao[]; motivo?: string }> {
  try {
    const { origem, pontos, motivo } = await encaixarNasVias({ pontos: linha.map(({ lat, lng }) => ({ lat, lng })) })
    // A 'bruto' answer only brings the sent points back, so its reason is kept and its points
    // dropped.
    return origem === 'vias' && pontos.length > 1 ? { caminho: pontos } : { motivo }
  } catch (erro) {
    return { motivo: (erro instanceof Error && erro.message) || semResposta }
  }
}

/** O caminho pelas ruas de uma linha já limpa; nulo quando se desenha a própria linha. */
export async function encaixarLinha(linha: readonly Posicao[], aoFalhar?: AoFalhar): Promise<Posicao[] | null> {
  if (linha.length < 2) return null
  const { caminho, motivo } = await perguntar(linha, 'não consegui encaixar o trajeto nas vias')
  if (motivo) aoFalhar?.(motivo)
  return caminho ?? null
}

export const encaixarTrilhaNasVias = (
  leituras: readonly LeituraDePosicao[],
  aoFalhar?: AoFalhar,
): Promise<Posicao[] | null> => encaixarLinha(limparTrilha(leituras).linha, aoFalhar)

/** Várias trilhas de uma vez, pelo id; o primeiro motivo de alguma não ter encaixado é dito uma vez só. */
export async function encaixarVariasTrilhas(
  itens: readonly { id: string; trilha: readonly LeituraDePosicao[] }[],
  aoFalhar?: AoFalhar,
): Promise<Map<string, Posicao[]>> {
  const comTrilha = itens.filter(({ trilha }) => trilha.length > 1)
  const encaixadas = new Map<string, Posicao[]>()
  const motivos: string[] = []
  // Each group waits for the one before: seven trails go as 3, 3 and 1.
  for (let i = 0; i < comTrilha.length; i += AO_MESMO_TEMPO)
    await Promise.all(
      comTrilha.slice(i, i + AO_MESMO_TEMPO).map(async ({ id, trilha }) => {
        const { linha } = limparTrilha(trilha)
        // The filter above counted raw readings; cleaning may leave fewer than two.
        const { caminho, motivo } = linha.length < 2 ? { motivo: 'poucas leituras' } : await perguntar(linha, 'falhou')
        if (caminho) encaixadas.set(id, caminho)
        else if (motivo) motivos.push(motivo)
      }),
    )
  // Reasons are stored as answers arrive, so this is the first to fail, not necessarily the first
  // in `itens`.
  if (motivos[0]) aoFalhar?.(motivos[0])
  return encaixadas
}
