import type { Empresa } from '@/cadastro/tipos'
import { Fichas } from '../modulos/Fichas'
import { alternar } from '../modulos/listas'

interface Props {
  titulo: string
  empresas: readonly Empresa[]
  escolhidas: readonly string[]
  onChange: (empresas: string[]) => void
  /** As que já vêm do grupo, e só se tiram lá. */
  doGrupo?: { empresas: 'todas' | readonly string[]; origem: string }
}

export function EmpresasQueVe({ titulo, empresas, escolhidas, onChange, doGrupo }: Props) {
  if (!empresas.length) return null
  const dele = doGrupo?.empresas ?? []
  return (
    <section className="flex flex-col gap-2">
      <h5 className="font-medium text-slate-900">{titulo}</h5>
      <p className="text-xs text-slate-600">
        {dele === 'todas' ? 'O grupo libera todas as empresas — para limitar, edite o grupo.' : 'Nada marcado = todas.'}
      </p>
      {dele !== 'todas' && (
        <Fichas
          rotulo="Empresas"
          opcoes={empresas}
          escolhidos={escolhidas}
          travado={id => dele.includes(id)}
          origem={doGrupo?.origem}
          onAlternar={id => onChange(alternar(escolhidas, id))}
        />
      )}
    </section>
  )
}
