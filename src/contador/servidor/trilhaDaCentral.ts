import { novoId } from '@nuvem/comum/caminhos'
import { Instante } from '@nuvem/comum/valores'
import type { Lote } from '@nuvem/servidor/banco'
import type { Ator } from '@/sessao/permissoes/ator'
import { TRILHA, type TrilhaDaCentral } from '../tipos'

/** Quem chamou, ou o próprio servidor. */
export type AutorNaCentral =
  Pick<Ator, 'orgId' | 'uid' | 'nome' | 'tipo'> | { orgId: string; origem: 'sistema' | 'suporte' }

type Ato = Pick<TrilhaDaCentral, 'acao'> &
  Partial<Pick<TrilhaDaCentral, 'alvo' | 'resumo' | 'empresaId' | 'publico' | 'porque' | 'antes' | 'depois'>>

const assinatura = (autor: AutorNaCentral): Pick<TrilhaDaCentral, 'origem' | 'quemUid' | 'quemNome'> =>
  'origem' in autor
    ? { origem: autor.origem, quemUid: null, quemNome: null }
    : { origem: autor.tipo === 'contador' ? 'contador' : 'empresa', quemUid: autor.uid, quemNome: autor.nome }

/** No mesmo commit da mudança. O que é de uma empresa, o contador dela lê, a menos que se diga `publico: false`. */
export function anotarNaCentral(lote: Lote, autor: AutorNaCentral, ato: Ato): void {
  const { acao, alvo = '', resumo = '', empresaId = null, publico = empresaId !== null, ...detalhes } = ato
  lote.criar(`orgs/${autor.orgId}/${TRILHA}/${novoId()}`, {
    em: Instante.agora(),
    acao,
    alvo,
    resumo,
    empresaId,
    publico,
    ...detalhes,
    ...assinatura(autor),
  } satisfies Omit<TrilhaDaCentral, 'id'>)
}
