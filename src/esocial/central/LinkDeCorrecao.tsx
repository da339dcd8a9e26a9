/*
 * Offers the link to the screen where a problem is corrected or, to someone without access to it,
 * names the roles that have it by default.
 */
import type { ReactNode } from 'react'
import type { LocalDaCorrecao } from '@/cadastro/esocial/pendencia'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { useAuth } from '@/sessao/contexto'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { papeisPadraoDaTela, telaDoSistema } from '@/sessao/permissoes/registro'
import { enderecoDaCorrecao } from './enderecoDaCorrecao'

interface Props {
  atalho: LocalDaCorrecao
  className?: string
  children?: ReactNode
}

/** A quem não abre a tela da correção, diz quem abre. */
export function LinkDeCorrecao({ atalho, className, children = 'Corrigir' }: Props) {
  const { role, permissoes, isSuperAdmin } = useAuth()
  const tela = telaDoSistema(atalho.tela)
  // A screen missing from the registry and the 'esocial' screen itself get the link without a
  // permission check.
  if (!tela || atalho.tela === 'esocial' || podeAbrir(role, atalho.tela, permissoes, isSuperAdmin))
    return (
      <LinkDeRota to={enderecoDaCorrecao(atalho)} className={className}>
        {children}
      </LinkDeRota>
    )
  // Admin is left out of the names; if no other role remains, the text falls back to "o
  // administrador".
  const papeis = [...(papeisPadraoDaTela.get(atalho.tela) ?? [])].filter(papel => papel !== 'Admin')
  return (
    <span data-corrige-quem={atalho.tela} className="text-xs text-slate-600">
      Quem corrige: {papeis.join(' ou ') || 'o administrador'}, em {tela.rotulo}
    </span>
  )
}
