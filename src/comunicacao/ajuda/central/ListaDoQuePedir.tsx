/*
 * Shows a printable checklist of what the client must hand over before the implementation, taken
 * from the roadmap's phases by itensDoQuePedir. The buttons at the top stay off the paper, and the
 * browser is asked not to split a section between two pages.
 */
import { Printer } from 'lucide-react'
import { Botao } from '@/data/ui/pagina/Botao'
import { itensDoQuePedir } from '../oQuePedir'
import type { FaseDoRoteiro } from '../tipos'

/**
 * The print called here is the browser's own window.print, which prints the page as it stands.
 * Titles serve as React keys, as do the items inside a section, so neither may repeat within its
 * list.
 */
export const ListaDoQuePedir = ({ fases, voltar }: { fases: readonly FaseDoRoteiro[]; voltar: () => void }) => (
  <div className="flex max-w-3xl flex-col gap-5">
    <div className="flex flex-wrap gap-2 print:hidden">
      <Botao variante="secundario" onClick={voltar}>
        Voltar ao roteiro
      </Botao>
      <Botao icone={<Printer aria-hidden size={16} />} onClick={() => print()}>
        Imprimir a lista
      </Botao>
    </div>
    <header>
      <h2 className="text-xl font-semibold text-slate-900">O que pedir ao cliente antes de começar</h2>
      <p className="mt-1 text-slate-600">
        Os documentos, os dados e as decisões que a implantação precisa, na ordem em que cada um é usado. Mande esta
        lista ao cliente na assinatura do contrato: quanto mais chegar antes, mais rápido o sistema fica pronto.
      </p>
    </header>
    {itensDoQuePedir(fases).map(({ titulo, itens }) => (
      <section key={titulo} className="print:break-inside-avoid">
        <h3 className="font-semibold text-slate-900">{titulo}</h3>
        <ul className="mt-2 flex flex-col gap-2">
          {itens.map(item => (
            <li key={item} className="flex gap-2.5">
              <span aria-hidden className="mt-0.5 size-4 shrink-0 rounded-xs border border-slate-500" />
              {item}
            </li>
          ))}
        </ul>
      </section>
    ))}
  </div>
)
