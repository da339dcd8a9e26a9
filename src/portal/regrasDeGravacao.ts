import type { MudancaDeDocumento, OutroRegistro } from '@nuvem/comum/acesso'
import { respondeAoProprioPapel } from '@/convencoes/contracheques/regrasDeGravacao'
import { type Ator, atorPode } from '@/sessao/permissoes/ator'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import type { DocumentoPublicado } from './documentos/publicado'
import { MAXIMO_DA_RESSALVA, RESPOSTAS_DO_DOCUMENTO } from './respostas'

export const publica = (quem: Ator): boolean =>
  leColecaoInteira('documentos_publicados', quem) && atorPode(quem, 'editar')

/** Quem publica um papel só pode zerar a resposta e a abertura, que são da pessoa. */
export function gravaDocumentoPublicado(quem: Ator, mudanca: MudancaDeDocumento, outro: OutroRegistro): boolean {
  const { ciencia, abertoEm } = (mudanca.depois ?? {}) as Partial<DocumentoPublicado>
  if (publica(quem) && !ciencia && !abertoEm) return true
  const respostaVale =
    !ciencia ||
    (Object.hasOwn(RESPOSTAS_DO_DOCUMENTO, ciencia.resposta ?? '') &&
      typeof (ciencia.ressalva ?? '') === 'string' &&
      (ciencia.ressalva?.length ?? 0) <= MAXIMO_DA_RESSALVA)
  return respostaVale && respondeAoProprioPapel(quem, mudanca, outro)
}
