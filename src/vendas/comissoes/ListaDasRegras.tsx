/*
 * Table of the commission rules, one row per rule, with the contract shown under the person's
 * name. It keeps no state: rules, labels and the opening action come from the page.
 */
import { pluralizar } from '@/data/texto/basico'
import { percentualEmTexto } from '@/data/texto/numeros'
import { Selo } from '@/data/ui/avisos/Selo'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { BASES_DA_COMISSAO, type RegraDeComissao } from './tipos'

interface Props {
  regras: readonly RegraDeComissao[]
  rotuloDoContrato: (contratoId: string) => string
  /**
   * The page leaves it undefined for whoever cannot edit, and the table then receives no opening
   * action.
   */
  aoAbrir?: (regra: RegraDeComissao) => void
}

/**
 * The base is tested first: a rule on assinatura reads "uma vez" even if prazoMeses is 12. On the
 * other bases, zero means no time limit, not zero months.
 */
const prazo = ({ base, prazoMeses }: RegraDeComissao): string =>
  base === 'assinatura' ? 'uma vez' : prazoMeses ? pluralizar(prazoMeses, 'mês', 'meses') : 'enquanto durar'

export function ListaDasRegras({ regras, rotuloDoContrato, aoAbrir }: Props) {
  const colunas: Coluna<RegraDeComissao>[] = [
    {
      key: 'quem',
      header: 'Quem recebe',
      sortable: true,
      accessor: ({ vendedorNome }) => vendedorNome,
      // The accessor is the name alone; the contract is added just in the drawing.
      render: ({ vendedorNome, contratoId }) => (
        <ComApoio apoio={[contratoId ? rotuloDoContrato(contratoId) : 'Todos os contratos que vender']}>
          {vendedorNome}
        </ComApoio>
      ),
      cede: { peso: 3, minimoPx: 180 },
    },
    { key: 'base', header: 'Sobre o quê', accessor: ({ base }) => BASES_DA_COMISSAO[base] },
    {
      key: 'pct',
      header: '%',
      align: 'right',
      sortable: true,
      // Kept as a number beside its formatted text, since as text 10 would come before 9.
      accessor: ({ percentualPct }) => percentualPct,
      render: ({ percentualPct }) => percentualEmTexto(percentualPct),
    },
    { key: 'prazo', header: 'Por quanto tempo', accessor: prazo },
    {
      key: 'situacao',
      header: 'Situação',
      accessor: ({ ativo }) => (ativo ? 'Em vigor' : 'Desligada'),
      render: ({ ativo }) => <Selo tom={ativo ? 'ok' : 'neutro'}>{ativo ? 'Em vigor' : 'Desligada'}</Selo>,
    },
  ]
  return (
    <SecaoDaPagina>
      <h2 className="mb-3 text-base font-semibold text-slate-900">Regras de comissão</h2>
      <DataTable columns={colunas} data={regras} getRowId={({ id }) => id} aoAbrir={aoAbrir} />
    </SecaoDaPagina>
  )
}
