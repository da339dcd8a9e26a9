import type { MudancaDeDocumento, OutroRegistro, Procura } from '@nuvem/comum/acesso'
import { iguais } from '@nuvem/comum/consulta'
import { recusarSe } from '@nuvem/comum/erros'
import { ehCriacao, mudou, soMudou, temAHoraDeAgora, umaVezSo } from '@nuvem/comum/mudanca'
import { type Ator, atorPode } from '@/sessao/permissoes/ator'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { ehDaPropriaPessoa } from '@/sessao/permissoes/portal'
import { COLECAO_ADESOES_CONTRACHEQUE, VERSAO_DO_TERMO_DE_ADESAO } from './adesao'
import { COLECAO_RESPOSTAS_ANTERIORES, type DocumentoPublicado } from './publicado'
import { MAXIMO_DA_RESSALVA, RESPOSTAS_DO_DOCUMENTO } from './respostas'

export const publica = (quem: Ator): boolean =>
  leColecaoInteira('documentos_publicados', quem) && atorPode(quem, 'editar')

const DO_COLABORADOR = ['abertoEm', 'ciencia']

/** A pessoa abre e responde uma vez só um papel que é dela, na hora do servidor, depois de aceitar recebê-los assim. */
export function respondeAoProprioPapel(quem: Ator, mudanca: MudancaDeDocumento, outro: OutroRegistro): boolean {
  const { funcionarioId, ciencia, hash } = (mudanca.depois ?? {}) as Partial<DocumentoPublicado>
  const eOSeu =
    ehDaPropriaPessoa(quem, funcionarioId) &&
    soMudou(mudanca, [...DO_COLABORADOR, 'atualizadoEm']) &&
    umaVezSo(mudanca, ['abertoEm']) &&
    (!mudou(mudanca, 'abertoEm') || temAHoraDeAgora(mudanca, 'abertoEm'))
  if (!eOSeu || !mudou(mudanca, 'ciencia')) return eOSeu
  if (ciencia?.uid !== quem.uid || !temAHoraDeAgora(mudanca, 'ciencia.em')) return false
  recusarSe(!umaVezSo(mudanca, ['ciencia']) && 'Você já respondeu a este papel.')
  recusarSe(ciencia.hash !== hash && 'Este papel mudou enquanto você o lia. Confira o novo e responda de novo.')
  recusarSe(
    !outro(COLECAO_ADESOES_CONTRACHEQUE, quem.uid) &&
      'Antes de responder, concorde em receber os seus papéis por aqui.',
  )
  return true
}

export const gravaAdesao = (quem: Ator, mudanca: MudancaDeDocumento): boolean =>
  ehCriacao(mudanca) &&
  mudanca.id === quem.uid &&
  mudanca.depois?.uid === quem.uid &&
  mudanca.depois.versao === VERSAO_DO_TERMO_DE_ADESAO &&
  temAHoraDeAgora(mudanca, 'em') &&
  ehDaPropriaPessoa(quem, mudanca.depois.funcionarioId)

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
  // O que dá lugar a outro guarda-se inteiro; apagado, ficaria só a resposta.
  if (!mudanca.depois && mudanca.antes?.ciencia) {
    recusarSe(publica(quem) && 'A pessoa já respondeu a este papel, e ele fica guardado.')
    return false
  }
  if (publica(quem) && mudanca.antes && soMudou(mudanca, ['retrato', 'atualizadoEm'])) return true
  if (publica(quem) && !ciencia && !abertoEm) return guardaARespostaDeAntes(mudanca, procurar)
  const respostaVale =
    !ciencia ||
    (Object.hasOwn(RESPOSTAS_DO_DOCUMENTO, ciencia.resposta ?? '') &&
      typeof (ciencia.ressalva ?? '') === 'string' &&
      (ciencia.ressalva?.length ?? 0) <= MAXIMO_DA_RESSALVA)
  return respostaVale && respondeAoProprioPapel(quem, mudanca, outro)
}
