/*
 * Small shared pieces for the report tabs: filter controls wired to `PropsDaAba`, a titled section
 * and two column builders for `DataTable`. The controls keep no state of their own; they read
 * `filtros` and send through `mudar` just the fields they change.
 */
import type { ReactNode } from 'react'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import type { Coluna } from '@/data/ui/listas/DataTable'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { FILA_DE_FILTROS } from '../../demonstrativos/quadro/camposDoFiltro'
import type { PropsDaAba } from './filtros'
import { SeletorDePeriodoMensal } from './SeletorDePeriodoMensal'

/**
 * `filtros` and `mudar` go straight to the month picker: it reads just `de` and `ate` and answers
 * with those two, which fits `mudar` as a partial change.
 */
export const FiltrosDaAba = ({ filtros, mudar, children }: PropsDaAba & { children: ReactNode }) => (
  <div data-sem-aviso className="flex flex-col gap-3">
    <SeletorDePeriodoMensal valor={filtros} aoMudar={mudar} />
    <div className={FILA_DE_FILTROS}>{children}</div>
  </div>
)

export const EscolhaDoLado = ({ filtros, mudar }: PropsDaAba) => (
  <div className="col-span-2">
    <Segmentos
      rotulo="De quem"
      valor={filtros.lado}
      opcoes={{ clientes: 'Clientes', fornecedores: 'Fornecedores' }}
      aoMudar={lado => mudar({ lado })}
    />
  </div>
)

export const IncluirAFolha = ({ filtros, mudar }: PropsDaAba) => (
  <LinhaDeMarcar checked={filtros.incluirFolha} aoMudar={incluirFolha => mudar({ incluirFolha })}>
    Incluir a folha
  </LinhaDeMarcar>
)

export const Bloco = ({ titulo, children }: { titulo: string; children: ReactNode }) => (
  <section aria-label={titulo} className="flex min-w-0 flex-col gap-2">
    <h2 className="text-base font-semibold text-slate-900">{titulo}</h2>
    {children}
  </section>
)

/**
 * The header doubles as the column key, so two columns built with the same header would share a
 * key.
 */
export const colunaDeTexto = <L,>(header: string, accessor: (linha: L) => string): Coluna<L> => ({
  key: header,
  header,
  accessor,
  cede: { peso: 1, minimoPx: 140 },
})

export const colunaDeNumero = <L,>(header: string, render: (linha: L) => ReactNode): Coluna<L> => ({
  key: header,
  header,
  align: 'right',
  render: linha => <span className="whitespace-nowrap">{render(linha)}</span>,
})
