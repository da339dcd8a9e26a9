/*
 * Shows the problems found in a template, the blocking ones first, with a button on those tied to
 * a block that passes its id to `irAoBloco`.
 */
import { juntarClasses } from '@/data/texto/basico'
import { Botao } from '@/data/ui/pagina/Botao'
import type { ProblemaDoModelo } from '../conferirModelo'

interface Props {
  problemas: readonly ProblemaDoModelo[]
  irAoBloco: (id: string) => void
}

/**
 * Indexed by `gravidade`, so a new severity needs a colour here and a place in the order below, or
 * its problems would not be listed.
 */
const PONTO = { impede: 'bg-red-500', atencao: 'bg-amber-500' } as const

/** Primeiro o que não deixa gravar. */
export function ListaDeProblemas({ problemas, irAoBloco }: Props) {
  // One pass per severity keeps the original order inside each group: attention A, blocking B,
  // blocking C come out as B, C, A.
  const emOrdem = (['impede', 'atencao'] as const).flatMap(qual => problemas.filter(p => p.gravidade === qual))
  if (!problemas.length) return null
  return (
    <ul aria-label="A conferir" className="flex flex-col gap-2 rounded-lg border border-slate-200 bg-white p-3 text-sm">
      {emOrdem.map(({ gravidade, titulo, detalhe, blocoId }, i) => (
        // Pelo lugar: duas perguntas com o mesmo nome têm o mesmo problema.
        <li key={i} className="flex items-start gap-2.5">
          <span aria-hidden className={juntarClasses('mt-1.5 size-2 shrink-0 rounded-full', PONTO[gravidade])} />
          <div className="min-w-0 flex-1">
            <p className="font-medium text-slate-900">{titulo}</p>
            <p className="text-xs text-slate-600">{detalhe}</p>
          </div>
          {blocoId && (
            <Botao variante="escritorio" onClick={() => irAoBloco(blocoId)}>
              Ir ao bloco
            </Botao>
          )}
        </li>
      ))}
    </ul>
  )
}
