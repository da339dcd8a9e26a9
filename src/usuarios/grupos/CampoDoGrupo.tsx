/*
 * Renders a labelled picker for one group, sorted by name, where an empty value means no group and
 * the role applies. Spreading `grupos` accepts any iterable and keeps the sort from reordering the
 * caller's collection.
 */
import type { ReactNode } from 'react'
import { compararTexto } from '@/data/texto/basico'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { SEM_CADASTRO } from '@/data/ui/formulario/semCadastro'
import type { Grupo } from '@/sessao/tipos'

interface Props {
  label: string
  hint?: ReactNode
  error?: string | false
  grupos: Iterable<Grupo>
  /** Vazio: nenhum. */
  valor: string
  aoMudar: (grupoId: string) => void
}

export const CampoDoGrupo = ({ label, hint, error, grupos, valor, aoMudar }: Props) => (
  <CampoForm label={label} hint={hint} error={error}>
    <Selecao
      value={valor}
      aoEscolher={aoMudar}
      vazio="Nenhum: vale o papel"
      semOpcoes={SEM_CADASTRO.grupo}
      opcoes={[...grupos].sort((a, b) => compararTexto(a.nome, b.nome))}
    />
  </CampoForm>
)
