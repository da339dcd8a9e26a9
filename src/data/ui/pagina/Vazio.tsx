import type { ReactNode } from 'react'

interface PropsDoVazio {
  titulo: ReactNode
  dica?: ReactNode
  acao?: ReactNode
  icone?: ReactNode
}

export const Vazio = ({ titulo, dica, acao, icone }: PropsDoVazio) => (
  <div data-vazio className="flex flex-col items-center px-4 py-10 text-center">
    {icone && (
      <div
        aria-hidden
        className="mb-3 flex size-11 items-center justify-center rounded-full bg-slate-100 text-slate-500 [&_svg]:size-5"
      >
        {icone}
      </div>
    )}
    <p className="font-medium text-slate-900">{titulo}</p>
    {dica && <p className="mt-1 max-w-md text-sm text-pretty text-slate-600">{dica}</p>}
    {acao && <div className="mt-4 flex flex-wrap justify-center gap-2">{acao}</div>}
  </div>
)

export const MensagemVazia = ({ message }: { message: ReactNode }) => (
  <p className="px-4 py-6 text-center text-sm text-slate-600">{message}</p>
)
