import { juntarClasses } from '../../texto/basico'

/** Abas, telas vizinhas e segmentos têm uma cara só; cada um guarda o papel que diz a quem ouve a tela. */
export const FILA_DE_ABAS =
  'relative flex w-fit max-w-full gap-0.5 overflow-x-auto rounded-lg bg-slate-200/70 p-0.5 outline-none [scrollbar-width:none]'

export const estiloDaAba = (escolhida: boolean): string =>
  juntarClasses(
    'inline-flex min-h-8 shrink-0 items-center gap-1.5 rounded-md px-3 text-sm font-medium whitespace-nowrap transition-colors -outline-offset-2 max-sm:min-h-10 pointer-coarse:min-h-10',
    escolhida ? 'bg-white text-slate-900 shadow-xs' : 'text-slate-600 hover:text-slate-900',
  )
