/*
 * Lists the problems of a nota with the way to correct each one and, where there is one, a link to
 * the screen for it. Blocking problems come first; an empty list renders nothing.
 */
import { juntarClasses } from '@/data/texto/basico'
import { IconeDeGravidade } from '@/data/ui/avisos/gravidade'
import { Selo } from '@/data/ui/avisos/Selo'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { bloqueia } from './problemas'
import type { ProblemaDaNota } from './tipos'

export function ListaDeProblemasDaNota({
  problemas,
  compacta,
}: {
  problemas: readonly ProblemaDaNota[]
  compacta?: boolean
}) {
  if (!problemas.length) return null
  // Sorts a copy, as the prop is read-only. For a warning before a blocker the difference is 1 -
  // 0, so the blocker moves up; equals give 0 and keep their order.
  const ordenados = [...problemas].sort((a, b) => Number(bloqueia(b)) - Number(bloqueia(a)))
  return (
    <ul
      className={juntarClasses('space-y-1.5 text-left font-normal whitespace-normal', compacta ? 'text-xs' : 'text-sm')}
    >
      {ordenados.map(problema => (
        <li key={problema.texto} className="flex items-start gap-2">
          <IconeDeGravidade gravidade={bloqueia(problema) ? 'impede' : 'atencao'} className="mt-0.5" />
          <span className="min-w-0">
            {problema.origem === 'base' && <Selo semPonto>base fiscal</Selo>} {problema.texto}{' '}
            <span className="text-slate-600">{problema.comoCorrigir}</span>{' '}
            {problema.tela && <LinkDeRota to={`/app/${problema.tela}`}>abrir</LinkDeRota>}
          </span>
        </li>
      ))}
    </ul>
  )
}
