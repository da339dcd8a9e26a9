/*
 * Turns a link into a text and a tone, judged at the instant passed in. REVOGADO and PENDENTE are
 * settled first, so validoAte and acesso only matter for an ATIVO link.
 */
import { paraMs } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import type { MarcaDaCentral } from '@/data/contador/marcaDaCentral'
import { conviteVenceu, vinculoValeEm } from './vinculo'

export interface SituacaoDoVinculo {
  texto: string
  tom: 'bom' | 'neutro' | 'atencao'
}

const atencao = (texto: string): SituacaoDoVinculo => ({ texto, tom: 'atencao' })

export function situacaoDoVinculo(
  vinculo: { situacao?: unknown; conviteExpiraEm?: unknown; validoAte?: unknown },
  { acesso }: Pick<MarcaDaCentral, 'acesso'>,
  agora: number,
): SituacaoDoVinculo {
  const { situacao, conviteExpiraEm, validoAte } = vinculo
  if (situacao === 'REVOGADO') return { texto: 'Encerrado', tom: 'neutro' }
  if (situacao === 'PENDENTE') {
    if (conviteVenceu(vinculo, agora)) return atencao('Convite vencido — convide de novo')
    // conviteVenceu never lapses an unreadable deadline, so such an invite still gets here and
    // simply shows no date.
    const prazo = paraMs(conviteExpiraEm) === null ? '' : ` (vale até ${diaBr(conviteExpiraEm)})`
    return { texto: `Convite enviado${prazo}`, tom: 'neutro' }
  }
  if (situacao !== 'ATIVO') return atencao('Situação desconhecida')
  // A null validoAte passes this test as no expiry, so a null from paraMs below can only mean an
  // unreadable date.
  if (!vinculoValeEm(vinculo, agora))
    return atencao(paraMs(validoAte) === null ? 'Sem acesso (validade ilegível)' : `Vencido em ${diaBr(validoAte)}`)
  return acesso ? { texto: 'Ativo', tom: 'bom' } : atencao('Sem acesso (Central desligada)')
}
