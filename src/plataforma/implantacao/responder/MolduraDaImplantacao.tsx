/*
 * Draws the frame around the public form: a header that stays on top, the content in the middle
 * and a footer about who is answering. It keeps no state and decides only what to show from the
 * props it receives. Each optional part disappears when its data is absent, so the same frame
 * serves before and after the form has loaded.
 */
import type { ReactNode } from 'react'
import { Selo } from '@/data/ui/avisos/Selo'
import { identidadePadrao } from '@/shell/identidade/identidade'
import type { AndamentoDoFormulario } from './andamento'
import type { Respondente } from './contrato'

interface Props {
  /**
   * When absent or empty, the header falls back to a generic title.
   */
  empresa?: string
  andamento?: AndamentoDoFormulario | null
  /**
   * Without it the footer omits the identification line, and with it the button that calls
   * aoTrocarDePessoa.
   */
  quem?: Respondente | null
  aoTrocarDePessoa?: () => void
  children?: ReactNode
}

/**
 * Only the situation sits inside role="status", so assistive technology is told when saving starts
 * or fails, but not of each change in the count beside it.
 */
export const MolduraDaImplantacao = ({ empresa, andamento, quem, aoTrocarDePessoa, children }: Props) => (
  <div className="flex min-h-dvh flex-col bg-slate-50 text-slate-900">
    <header className="sticky top-0 z-10 border-b border-slate-200 bg-white">
      <div className="mx-auto flex max-w-4xl flex-wrap items-center justify-between gap-x-4 gap-y-1 px-4 py-2.5">
        <div className="min-w-0">
          <p className="text-xs text-slate-600">{identidadePadrao.nomeExibicao} · Implantação</p>
          <p className="truncate font-semibold">{empresa || 'Formulário de implantação'}</p>
        </div>
        {andamento && (
          <p className="flex flex-wrap items-center gap-x-3 text-sm text-slate-600">
            <span className="tabular-nums">{andamento.progresso} obrigatórias</span>
            <span role="status">
              <Selo tom={andamento.tom} discreto>
                {andamento.situacao}
              </Selo>
            </span>
          </p>
        )}
      </div>
    </header>
    <main className="mx-auto flex w-full max-w-4xl flex-1 flex-col gap-4 p-4">{children}</main>
    <footer className="mx-auto w-full max-w-4xl px-4 pb-8 text-sm text-pretty text-slate-600">
      {quem && (
        <p>
          Respondendo como {quem.nome} ({quem.email}).{' '}
          <button
            type="button"
            onClick={aoTrocarDePessoa}
            className="relative font-medium text-marca-700 underline-offset-2 after:absolute after:-inset-3 hover:underline"
          >
            Não sou eu
          </button>
        </p>
      )}
      <p>
        Este link é só da sua empresa. Senha, certificado digital e dados bancários nunca são pedidos aqui: eles vão na
        tela do sistema, com login.
      </p>
    </footer>
  </div>
)
