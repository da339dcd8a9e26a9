import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import type { Prestador } from '@/cadastro/prestador'
import { caminhoProtegidoDe } from '@/data/arquivos/nomes'
import type { TentativasDoLink } from '../../links/tentativasDoLink'
import { fotosDoPedido } from '../fotosDoPedido'

export const pastaDoPrestador = (orgId: string, id: string): string => `orgs/${orgId}/prestadores/${id}`

/** Tudo o que se guardou em arquivos de uma pessoa: as fotos, os papéis e a declaração da Polícia Federal. */
export const pastasDoPrestador = (orgId: string, id: string): string[] => [
  pastaDoPrestador(orgId, id),
  ...['documentos', 'declaracoes-pf'].map(assunto => `orgs/${orgId}/pessoal/${assunto}/${id}`),
]

const FOTO_DO_LINK = /\/pedido-\d+\.jpg$/
export const fotoDoLink = (orgId: string, id: string): string =>
  `${pastaDoPrestador(orgId, id)}/pedido-${Date.now()}.jpg`
export const ehFotoDoLink = (caminho: string): boolean => FOTO_DO_LINK.test(caminho)

type Enderecos = readonly (string | null | undefined)[]
const caminhosDe = (fotos: Enderecos) => fotos.flatMap(foto => (foto ? [caminhoProtegidoDe(foto)] : []))

/** Das fotos tiradas ao entrar pelo link só servem a última e a do pedido que espera: estas saem, se não forem uma delas. */
export async function largarFotosDoLink(
  { banco, arquivos }: Pick<Meios, 'banco' | 'arquivos'>,
  orgId: string,
  prestadorId: string,
  largadas: Enderecos,
): Promise<void> {
  const ficha = await banco.ler<Prestador>(`orgs/${orgId}/prestadores/${prestadorId}`)
  const uso = await banco.ler<TentativasDoLink>(`orgs/${orgId}/prestadores_links/${prestadorId}`)
  const ficam = caminhosDe([...fotosDoPedido(ficha?.alteracaoPendente), uso?.retrato])
  for (const caminho of caminhosDe(largadas)) if (!ficam.includes(caminho)) await arquivos.apagar(caminho)
}
