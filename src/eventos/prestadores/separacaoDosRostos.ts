/*
 * Tells, for one person, how easily the door could take their face for somebody else's. It
 * measures the person's descriptor against the others in the list, keeps the nearest one and turns
 * that distance into a level and a message. Nothing is stored: the answer depends only on the list
 * passed in and the two limits.
 */
import { type Descritor, emTresCasas, faceDistance } from '@/data/rosto/descritor'
import { LIMIAR_DE_DUPLICIDADE } from '@/data/rosto/duplicidadeFacial'
import { LIMIAR_IDENTIDADE } from '@/data/rosto/faceLimiar'

export interface PessoaComRosto {
  id: string
  nome: string
  descriptor?: Descritor | null
}

export interface SeparacaoDoRosto {
  id: string
  nome: string
  nivel: 'sem-rosto' | 'risco' | 'atencao' | 'bom'
  /** A distância ao rosto mais parecido da base. */
  margem: number | null
  parecidoCom: string | null
  recado: string
}

/** O quanto a porta consegue separar esta pessoa de todas as outras. */
export function separacaoDoRosto(pessoa: PessoaComRosto, todas: readonly PessoaComRosto[]): SeparacaoDoRosto {
  const { id, nome, descriptor } = pessoa
  const base = { id, nome, margem: null, parecidoCom: null }
  if (!descriptor?.length)
    return { ...base, nivel: 'sem-rosto', recado: 'Sem rosto cadastrado — não consegue check-in pelo rosto.' }
  let [menor, parecida]: [number, PessoaComRosto | null] = [Number.POSITIVE_INFINITY, null]
  for (const outra of todas) {
    // The person is skipped by object reference, not by id, so `pessoa` must be the very object
    // held in `todas`; a copy would be measured against itself.
    if (outra === pessoa || !outra.descriptor?.length) continue
    const distancia = faceDistance(descriptor, outra.descriptor)
    if (distancia < menor) [menor, parecida] = [distancia, outra]
  }
  if (!parecida) return { ...base, nivel: 'bom', recado: 'Único rosto na base — nada para confundir.' }
  const margem = emTresCasas(menor)
  const medida = { id, nome, margem, parecidoCom: parecida.nome }
  // Tested from the closest level outwards, and on `margem` rather than `menor`, so the level
  // agrees with the distance quoted in the message.
  if (margem < LIMIAR_DE_DUPLICIDADE)
    return {
      ...medida,
      nivel: 'risco',
      recado: `O sistema pode CONFUNDIR com ${parecida.nome} (distância ${margem}). Recapture o rosto antes do evento — ou registre pelo CPF na porta.`,
    }
  if (margem < LIMIAR_IDENTIDADE)
    return {
      ...medida,
      nivel: 'atencao',
      recado: `Parecido com ${parecida.nome} (distância ${margem}). Identifica, mas pode precisar de mais tentativas — vale recapturar com boa luz.`,
    }
  return { ...medida, nivel: 'bom', recado: `Bem separado dos demais (distância ${margem} para ${parecida.nome}).` }
}
