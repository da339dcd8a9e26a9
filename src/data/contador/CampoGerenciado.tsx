import { Lock } from 'lucide-react'
import { juntarClasses } from '../texto/basico'
import { type EstadoDoCampo, SOLICITAR_AJUSTE } from './seloDoCampo'
import type { TravaDosCampos } from './useTravaDosCampos'

interface Props {
  estado: EstadoDoCampo | null | undefined
  id?: string
  className?: string
}

export function CampoGerenciado({ estado, id, className }: Props) {
  if (!estado?.texto || estado.editavel) return null
  return (
    <span
      id={id}
      data-selo-da-central={estado.estado}
      className={juntarClasses('flex items-start gap-1 text-xs leading-4 text-slate-600', className)}
    >
      <Lock aria-hidden size={12} className="mt-0.5 shrink-0" />
      {`${estado.texto} Para mudar, use "${SOLICITAR_AJUSTE}" no topo da tela.`}
    </span>
  )
}

/** Para a dica de um campo, que o formulário já liga ao controle; nula enquanto a equipe o edita. */
export function notaDaTrava(trava: TravaDosCampos, caminho: string) {
  const estado = trava.estado(caminho)
  return estado && <CampoGerenciado estado={estado} />
}
