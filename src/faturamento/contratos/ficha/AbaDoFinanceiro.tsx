/*
 * Shows a contract's money: the adjustment card, the months still pending, a summary of retentions
 * and the table of invoices. The invoices arrive from the parent as a collection response, so
 * errors and loading are dealt with before anything reads the data.
 */
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import { diaBr, mesBr } from '@/data/calendario/textos'
import type { RespostaDaColecao } from '@/data/leituras/colecoes'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { brutoDaFatura, liquidoDaFatura } from '../../fatura/dinheiroDaFatura'
import { SeloDaFatura } from '../../fatura/SeloDaFatura'
import { resumoDaRegraDeRetencao } from '../../retencoes/regra'
import { saldoEmAbertoDaFatura } from '../../retencoes/retencoesNaBaixa'
import type { Fatura } from '../../tipos'
import { CartaoDoReajuste } from './CartaoDoReajuste'
import { CartaoDosMesesPendentes } from './CartaoDosMesesPendentes'
import type { PropsDaAba } from './pecas'

/**
 * The header doubles as the column key, so two money columns can't share a title.
 */
const emReais = (header: string, de: (fatura: Fatura) => number): Coluna<Fatura> => ({
  key: header,
  header,
  align: 'right',
  render: fatura => formatarCentavos(de(fatura)),
})

/**
 * Takes the day because the open balance and the status badge are both calculated for it.
 */
const colunas = (hoje: string): Coluna<Fatura>[] => [
  { key: 'competencia', header: 'Competência', render: ({ competencia }) => mesBr(competencia) || '—' },
  { key: 'numero', header: 'Fatura', render: ({ numero }) => numero || '—' },
  { key: 'vencimento', header: 'Vencimento', render: ({ dataVencimento }) => diaBr(dataVencimento) || '—' },
  emReais('Bruto', brutoDaFatura),
  emReais('Líquido', liquidoDaFatura),
  emReais('Em aberto', fatura => saldoEmAbertoDaFatura(fatura, hoje)),
  { key: 'situacao', header: 'Situação', render: fatura => <SeloDaFatura fatura={fatura} hoje={hoje} /> },
]

export function AbaDoFinanceiro({ faturas, ...props }: PropsDaAba & { faturas: RespostaDaColecao<Fatura> }) {
  // Stays above the early returns because React needs hooks called in the same order on every
  // render.
  const base = useFonteDaBase()
  const { retencoes } = props.lido.contrato
  if (faturas.erro) return <ErroComTentar mensagem={mensagemDeErro(faturas.erro, 'ler as faturas do contrato')} />
  if (faturas.carregando) return <Esqueleto linhas={6} altura="h-11" />
  // Both cards receive the full list, while the table drops invoices marked with `exclusao`.
  // `filter` creates a new array, so the sort doesn't disturb the shared one. The newest month
  // comes first, '2025-03' before '2025-02', and invoices without a month go to the end.
  return (
    <>
      <div className="grid items-start gap-4 *:min-w-0 lg:grid-cols-2">
        <CartaoDoReajuste {...props} faturas={faturas.data} />
        <CartaoDosMesesPendentes {...props} faturas={faturas.data} />
      </div>
      <div>
        <h3 className="text-sm font-semibold text-slate-900">Faturas</h3>
        <p className="text-sm text-slate-600">
          Retenções: {retencoes ? resumoDaRegraDeRetencao(retencoes, base) : 'nenhuma'}.
        </p>
      </div>
      <DataTable
        columns={colunas(props.lido.hoje)}
        data={faturas.data
          .filter(({ exclusao }) => !exclusao)
          .sort((a, b) => (b.competencia ?? '').localeCompare(a.competencia ?? ''))}
        getRowId={({ id }) => id}
        pageSize={12}
        emptyMessage="Nenhuma fatura deste contrato."
      />
    </>
  )
}
