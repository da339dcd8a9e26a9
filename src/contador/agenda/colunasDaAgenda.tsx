/*
 * Columns of the obligation tables. Both agendas start from `colunasDaAgenda`, and the
 * accountant's one adds `colunaDaNorma` at the end. Sortable columns give the raw value in
 * `accessor` and the formatted one in `render`.
 */
import { ExternalLink } from 'lucide-react'
import { situacaoDaObrigacao } from '@/data/base/agenda'
import { hoje } from '@/data/calendario/fuso'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import type { Coluna } from '@/data/ui/listas/DataTable'
import { ChipDaObrigacao } from './ChipDaObrigacao'
import type { ObrigacaoDaEmpresa } from './obrigacoes'

export const colunasDaAgenda: Coluna<ObrigacaoDaEmpresa>[] = [
  {
    key: 'nome',
    header: 'Obrigação',
    sortable: true,
    accessor: ({ nome }) => nome,
    render: ({ nome, competencia }) => (
      <ComApoio apoio={[`Competência ${mesBr(competencia)}`]}>
        <span className="whitespace-normal">{nome}</span>
      </ComApoio>
    ),
  },
  {
    key: 'vencimento',
    header: 'Vencimento',
    sortable: true,
    // The raw day is in ISO form, so its text order is also its date order: "2025-02-28" comes
    // before "2025-03-01". `diaBr` is for display.
    accessor: ({ vencimento }) => vencimento,
    render: ({ vencimento }) => diaBr(vencimento),
  },
  { key: 'situacao', header: 'Situação', render: uma => <ChipDaObrigacao s={situacaoDaObrigacao(uma, hoje())} /> },
]

export const colunaDaNorma: Coluna<ObrigacaoDaEmpresa> = {
  key: 'fonte',
  header: 'Fonte',
  render: ({ nome, fonte }) => (
    <span className="text-xs whitespace-normal text-slate-600">
      {fonte?.norma || '—'}{' '}
      {fonte?.url?.startsWith('https://') && (
        <a
          href={fonte.url}
          target="_blank"
          rel="noopener noreferrer"
          aria-label={`Abrir a fonte de ${nome}`}
          className="inline-block p-1 align-middle text-marca-700"
        >
          <ExternalLink aria-hidden size={14} />
        </a>
      )}
    </span>
  ),
}
