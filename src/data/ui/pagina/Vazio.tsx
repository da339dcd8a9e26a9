/*
 * Stands in for a list that has nothing to show, either as a centred block with room for an icon,
 * a hint and an action, or as a single paragraph. Both accept aoLimpar and then add the same
 * button, which only calls back: the search belongs to the caller. The paragraph also checks
 * whether a reading of the screen failed before it claims that nothing exists.
 */
import type { ReactNode } from 'react'
import { useOQueFaltaNaTela } from '../../leituras/lerDeNovo'

interface PropsDeLimpar {
  aoLimpar: () => void
  rotulo?: string
}

export const BotaoDeLimpar = ({ aoLimpar, rotulo = 'Limpar filtros' }: PropsDeLimpar) => (
  <button
    type="button"
    onClick={aoLimpar}
    className="-my-2 shrink-0 rounded-md px-2 py-2 font-medium text-marca-700 hover:bg-marca-50"
  >
    {rotulo}
  </button>
)

interface PropsDoVazio {
  titulo: ReactNode
  dica?: ReactNode
  acao?: ReactNode
  icone?: ReactNode
  /** Com uma busca em uso: desfaz o que deixou a lista vazia. */
  aoLimpar?: () => void
}

export const Vazio = ({ titulo, dica, acao, icone, aoLimpar }: PropsDoVazio) => (
  <div data-vazio className="flex flex-col items-center px-4 py-10 text-center">
    {icone && (
      <div
        aria-hidden
        className="mb-3 flex size-11 items-center justify-center rounded-full bg-slate-100 text-slate-500 [&_svg]:size-5"
      >
        {icone}
      </div>
    )}
    <p className="font-medium text-slate-900">
      {titulo}
      {aoLimpar && <BotaoDeLimpar aoLimpar={aoLimpar} rotulo="Limpar" />}
    </p>
    {dica && <p className="mt-1 max-w-md text-sm text-pretty text-slate-600">{dica}</p>}
    {acao && <div className="mt-4 flex flex-wrap justify-center gap-2">{acao}</div>}
  </div>
)

/** Só diz "nenhum" a quem leu tudo: com uma leitura da tela falhada, o que falta na lista pode existir. */
export function MensagemVazia({ message, aoLimpar }: { message: ReactNode; aoLimpar?: () => void }) {
  // The failure text replaces message only without aoLimpar. With a filter in use, the filter may
  // be what emptied the list, so message stays and the button offers the way out.
  const falhou = useOQueFaltaNaTela() === 'falhou'
  return (
    <p className="px-4 py-6 text-center text-sm text-slate-600">
      {falhou && !aoLimpar ? 'Não consegui ler tudo: o que falta aqui pode existir.' : message}
      {aoLimpar && <BotaoDeLimpar aoLimpar={aoLimpar} rotulo="Limpar" />}
    </p>
  )
}
