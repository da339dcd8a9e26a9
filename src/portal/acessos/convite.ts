/*
 * Turns a stored access record into one of five states, supplies the label and colour for each,
 * and writes the message that goes out with a link. The state is derived on reading, so an
 * invitation expires without its record being updated.
 */
import { primeiroNome } from '@/data/texto/basico'
import type { Tom } from '@/data/ui/avisos/Selo'
import type { PessoaDoPortal } from '@/sessao/tipos'

/**
 * Quoted in the message; the state itself goes by the expiry stored on the record.
 */
export const DIAS_DO_CONVITE = 7

export type SituacaoDoAcessoAoPortal = 'sem' | 'convidado' | 'vencido' | 'ativo' | 'revogado'

export const SITUACOES_DO_ACESSO: Readonly<Record<SituacaoDoAcessoAoPortal, { rotulo: string; tom: Tom }>> = {
  sem: { rotulo: 'Sem acesso', tom: 'neutro' },
  convidado: { rotulo: 'Link enviado', tom: 'info' },
  vencido: { rotulo: 'Link vencido', tom: 'atencao' },
  ativo: { rotulo: 'Ativo', tom: 'ok' },
  revogado: { rotulo: 'Desligado do portal', tom: 'grave' },
}

type Acesso = Pick<PessoaDoPortal, 'situacao' | 'ativo' | 'conviteExpiraEmMs'>

/**
 * A revoked record stays revoked even with `ativo` true, while an active one also needs that flag,
 * or it counts as 'sem'.
 */
export function situacaoDoAcesso(acesso: Acesso | null | undefined, agoraMs: number): SituacaoDoAcessoAoPortal {
  if (acesso?.situacao === 'revogado') return 'revogado'
  if (acesso?.situacao === 'ativo' && acesso.ativo === true) return 'ativo'
  // A missing expiry counts as 0 and is therefore 'vencido'. The comparison is strict, so the
  // exact expiry instant is already too late.
  if (acesso?.situacao === 'convidado') return (acesso.conviteExpiraEmMs ?? 0) > agoraMs ? 'convidado' : 'vencido'
  return 'sem'
}

interface Convidado {
  nome?: string | null
  /** O nome da empresa que o emprega, quando se sabe. */
  empresa?: string | null
}

/** O que se manda com o link; `entrada` é por onde a pessoa entra depois. */
export function mensagemDoConvite({ nome, empresa }: Convidado, link: string, entrada: string): string {
  // When this is empty, the `&&` below yields the empty string and the greeting becomes 'Olá!'.
  const primeiro = primeiroNome(nome)
  return [
    `Olá${primeiro && `, ${primeiro}`}! Este é o seu acesso ao Portal do Colaborador${empresa ? ` (${empresa})` : ''}, onde ficam os seus contracheques: ${link}`,
    `Abra o link, confirme o seu CPF e crie a sua senha. O link vale ${DIAS_DO_CONVITE} dias e só funciona uma vez. Depois, entre sempre por ${entrada} com o CPF e a senha.`,
  ].join('\n\n')
}
