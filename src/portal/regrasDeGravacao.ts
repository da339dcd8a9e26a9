import type { MudancaDeDocumento, OutroRegistro, Procura } from '@nuvem/comum/acesso'
import { iguais } from '@nuvem/comum/consulta'
import { respondeAoProprioPapel } from '@/convencoes/contracheques/regrasDeGravacao'
import { type Ator, atorPode } from '@/sessao/permissoes/ator'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { COLECAO_RESPOSTAS_ANTERIORES, type DocumentoPublicado } from './documentos/publicado'
import { MAXIMO_DA_RESSALVA, RESPOSTAS_DO_DOCUMENTO } from './respostas'

export const publica = (quem: Ator): boolean =>
  leColecaoInteira('documentos_publicados', quem) && atorPode(quem, 'editar')

/** A resposta que sai do papel fica guardada à parte, tal como a pessoa a deu: também a que chegou enquanto se publicava. */
const guardaARespostaDeAntes = ({ id, antes }: MudancaDeDocumento, procurar?: Procura): boolean =>
  !antes?.ciencia ||
  !!procurar?.(COLECAO_RESPOSTAS_ANTERIORES, [['documentoId', '==', id]]).some(({ ciencia }) =>
    iguais(ciencia, antes.ciencia),
  )

/** Quem publica um papel só pode zerar a resposta e a abertura, que são da pessoa. */
export function gravaDocumentoPublicado(
  quem: Ator,
  mudanca: MudancaDeDocumento,
  outro: OutroRegistro,
  procurar?: Procura,
): boolean {
  const { ciencia, abertoEm } = (mudanca.depois ?? {}) as Partial<DocumentoPublicado>
  if (publica(quem) && !ciencia && !abertoEm) return guardaARespostaDeAntes(mudanca, procurar)
  const respostaVale =
    !ciencia ||
    (Object.hasOwn(RESPOSTAS_DO_DOCUMENTO, ciencia.resposta ?? '') &&
      typeof (ciencia.ressalva ?? '') === 'string' &&
      (ciencia.ressalva?.length ?? 0) <= MAXIMO_DA_RESSALVA)
  return respostaVale && respondeAoProprioPapel(quem, mudanca, outro)
}
