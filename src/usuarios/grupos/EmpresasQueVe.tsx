/*
 * Renders the company choices of a form and hands each changed selection to the parent through
 * aoMudar, keeping no state of its own. When the group already grants every company, the chips
 * give way to a hint.
 */
import type { Empresa } from '@/cadastro/tipos'
import { alternar } from '@/data/empresa/alternar'
import { GrupoForm } from '@/data/ui/formulario/CampoForm'
import { Fichas } from '../modulos/Fichas'

interface Props {
  titulo: string
  empresas: readonly Empresa[]
  escolhidas: readonly string[]
  aoMudar: (empresas: string[]) => void
  erro?: string | false
  /** As que já vêm do grupo, e só se tiram lá. */
  doGrupo?: { empresas: 'todas' | readonly string[]; origem: string }
}

export function EmpresasQueVe({ titulo, empresas, escolhidas, aoMudar, erro, doGrupo }: Props) {
  if (!empresas.length) return null
  // Holds either a list of ids or the word 'todas', which has to be ruled out before includes can
  // test whole ids rather than pieces of a string.
  const dele = doGrupo?.empresas ?? []
  return (
    <GrupoForm
      label={titulo}
      error={erro}
      hint={
        dele === 'todas' ? 'O grupo libera todas as empresas — para limitar, edite o grupo.' : 'Nada marcado = todas.'
      }
    >
      {dele !== 'todas' && (
        <Fichas
          rotulo="Empresas"
          opcoes={empresas}
          escolhidos={escolhidas}
          travado={id => dele.includes(id)}
          origem={doGrupo?.origem}
          aoAlternar={id => aoMudar(alternar(escolhidas, id))}
        />
      )}
    </GrupoForm>
  )
}
