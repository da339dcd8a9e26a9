import type { ReactNode } from 'react'
import { juntarClasses } from '@/data/texto/basico'

interface Props {
  lista: ReactNode
  /** No celular, toma o lugar da lista. */
  conversa: ReactNode
  aberta: boolean
}

/** A lista à esquerda e a conversa à direita, cada uma com a sua rolagem. */
export const DuasColunas = ({ lista, conversa, aberta }: Props) => (
  <div className="flex h-[calc(100dvh-11rem)] min-h-96 overflow-hidden rounded-lg border border-slate-200 bg-white max-lg:h-[calc(100dvh-7rem)]">
    <div
      className={juntarClasses(
        'flex w-full min-w-0 flex-col border-slate-200 lg:w-96 lg:shrink-0 lg:border-r',
        aberta && 'max-lg:hidden',
      )}
    >
      {lista}
    </div>
    <div className={juntarClasses('flex min-w-0 flex-1 flex-col', !aberta && 'max-lg:hidden')}>{conversa}</div>
  </div>
)
