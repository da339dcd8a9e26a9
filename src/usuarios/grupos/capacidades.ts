/*
 * Translates between stored action permissions and the three choices on screen, and words what the
 * default means. The default is the absence of a key, not a stored value, so reading and writing
 * both turn on whether the key exists.
 */
import { emLista } from '@/data/texto/basico'
import { papeisPadraoDaAcao, papeisPodemPorPadrao } from '@/sessao/permissoes/decidir'
import { rotuloDoPapel } from '@/sessao/permissoes/papeis'
import type { Permissoes } from '@/sessao/tipos'

export type Acoes = NonNullable<Permissoes['acoes']>
export type EscolhaDaCapacidade = 'padrao' | 'sim' | 'nao'

export const opcoesDaCapacidade: readonly { valor: EscolhaDaCapacidade; rotulo: string }[] = [
  { valor: 'padrao', rotulo: 'Padrão do papel' },
  { valor: 'sim', rotulo: 'Pode' },
  { valor: 'nao', rotulo: 'Não pode' },
]

/**
 * The keys are text because the boolean is put through a template string before the lookup.
 */
const ESCOLHAS = { true: 'sim', false: 'nao' } as const
export const escolhaDaAcao = (acoes: Acoes, chave: string): EscolhaDaCapacidade =>
  Object.hasOwn(acoes, chave) ? ESCOLHAS[`${acoes[chave] === true}`] : 'padrao'

export function escolherAcao(acoes: Acoes, chave: string, escolha: EscolhaDaCapacidade): Acoes {
  // Drops the old entry into a new object, leaving the input untouched: { a: true } with 'padrao'
  // for 'a' becomes {}.
  const { [chave]: _, ...outras } = acoes
  return escolha === 'padrao' ? outras : { ...outras, [chave]: escolha === 'sim' }
}

interface QuemDecide {
  papel: string | null | undefined
  ehGrupo?: boolean
  valorDoGrupo?: boolean
  nomeDoGrupo?: string
}

/** O que o "padrão do papel" quer dizer para esta pessoa ou este grupo. */
export function explicarPadrao(chave: string, { papel, ehGrupo, valorDoGrupo, nomeDoGrupo }: QuemDecide): string {
  const pode = (sim: boolean) => (sim ? 'pode' : 'não pode')
  // Compared with undefined because false is a real answer from the group and must win over the
  // role.
  if (valorDoGrupo !== undefined) return `pelo grupo${nomeDoGrupo ? ` ${nomeDoGrupo}` : ''}: ${pode(valorDoGrupo)}`
  if (ehGrupo && !papel) {
    // Admin is taken out and put back in front, so it is named once and first.
    const papeis = papeisPadraoDaAcao(chave).filter(p => p !== 'Admin')
    return papeis.length
      ? `${emLista(['Admin', ...papeis.map(rotuloDoPapel)])} podem; os outros não`
      : 'só o Admin pode'
  }
  return `o papel ${rotuloDoPapel(papel ?? '')} ${pode(papeisPodemPorPadrao([papel ?? ''], chave))}`
}
