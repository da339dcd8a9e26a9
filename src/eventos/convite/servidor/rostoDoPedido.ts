import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { descritorParaGravar, faceDistance, TAMANHO_DO_DESCRITOR } from '@/data/rosto/descritor'
import { amostrasParaGravar } from '@/data/rosto/faceAmostras'
import { CONCORDANCIA_DAS_LEITURAS } from '@/data/rosto/faceLimiar'

const descritor = z.array(z.number()).length(TAMANHO_DO_DESCRITOR)

/** O que a selfie guiada entrega: os números do rosto e o retrato. */
export const rostoDoPedido = z
  .object({
    descriptor: descritor,
    amostras: z.array(descritor).max(2),
    descriptorV2: z.array(z.number()).max(1024).nullable(),
    retrato: z
      .string()
      .max(300_000)
      .regex(/^data:image\/jpeg;base64,[A-Za-z0-9+/=]+$/)
      .nullable(),
  })
  .refine(
    // Quem forjasse o pedido era procurado por um rosto e reconhecido depois por outro.
    ({ descriptor, amostras }) => amostras.every(a => faceDistance(a, descriptor) <= CONCORDANCIA_DAS_LEITURAS),
    'As leituras do rosto não são da mesma pessoa. Tire a foto de novo.',
  )

export type RostoDoPedido = z.output<typeof rostoDoPedido>

export const CORPO_COM_ROSTO = 512 * 1024

export const rostoParaGravar = ({ descriptor, amostras, descriptorV2 }: RostoDoPedido, agora: string) => ({
  descriptor: descritorParaGravar(descriptor),
  ativo: true,
  ...(descriptorV2 && { descriptorV2, descriptorV2Em: agora }),
  ...(amostras.length && { amostras: amostrasParaGravar(amostras), amostrasOrigem: 'cadastro' }),
})

/** Guarda o retrato e responde o endereço dele; nulo quando o aparelho não conseguiu tirar um. */
export async function guardarRetrato(
  { arquivos }: Pick<Meios, 'arquivos'>,
  caminho: string,
  retrato: string | null,
): Promise<string | null> {
  if (!retrato) return null
  const bytes = Buffer.from(retrato.slice(retrato.indexOf(',') + 1), 'base64')
  return arquivos.endereco(await arquivos.guardar({ caminho, bytes, tipo: 'image/jpeg' }))
}
