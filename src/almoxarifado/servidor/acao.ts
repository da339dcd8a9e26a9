/*
 * Builds the typed definer for the stock actions, plus two guards that return nothing when access
 * is granted and throw `permission-denied` otherwise. One asks whether the person can open the
 * stockroom at all, the other whether a given action is allowed.
 */
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { definicaoDeAcao } from '@nuvem/servidor/funcoes/acao'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import type { AcaoDeEstoque } from '@/sessao/permissoes/acoes'
import { type Ator, atorPode } from '@/sessao/permissoes/ator'
import { podeAbrir, semPermissaoDeEstoque } from '@/sessao/permissoes/decidir'

/** Uma ação de `almoxarifadoAcao`, que tem também uma linha em `AcoesDoAlmoxarifado`. Quem pode fazê-la, ela mesma confere. */
export const acaoDoAlmoxarifado = definicaoDeAcao<Contexto>()

const abreOAlmoxarifado = ({ role, permissoes, isSuperAdmin }: Ator): boolean =>
  podeAbrir(role, 'almoxarifado', permissoes, isSuperAdmin)

export function exigirAlmoxarifado(ator: Ator): void {
  if (!abreOAlmoxarifado(ator)) throw new ErroDaNuvem('permission-denied', 'Seu acesso não abre o almoxarifado.')
}

/**
 * Doesn't include `exigirAlmoxarifado`; an action that needs both checks calls both.
 */
export function exigirPermissao(ator: Ator, acao: AcaoDeEstoque): void {
  if (!atorPode(ator, acao)) throw new ErroDaNuvem('permission-denied', semPermissaoDeEstoque(acao))
}
