/*
 * Opens a window with the entries behind one cell of the demonstrativo. The entries come from
 * lancamentosDaCelula, gain the name of whom they belong to, and go to the table as one list, from
 * which the subtitle also takes its count and sum. Entries whose origem has a screen of its own
 * link to it.
 */
import { useMemo } from 'react'
import { Link } from 'react-router'
import { diaBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Janela } from '@/data/ui/janelas/Janela'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { enderecoDoFinanceiroDosEventos } from '@/eventos/financeiro/secoes'
import type { NomeNoEixo } from '../motor/colunas'
import { lancamentosDaCelula } from '../motor/linhas'
import type { Demonstrativo, FatoDoDemonstrativo, LinhaDoDemonstrativo } from '../motor/tipos'

type Lancamento = ReturnType<typeof lancamentosDaCelula>[number] & { deQuem: string }

/**
 * Partial on purpose: an origem left out, such as transferencia or estimativa, gets no address,
 * and the description is then shown as plain text.
 */
const TELAS: Partial<Record<FatoDoDemonstrativo['origem'], string>> = { fatura: 'faturas', despesa: 'despesas' }

/**
 * Events go to their own finance area, by section and month of competencia, instead of by
 * document. The others open a screen with the document's id in the query, encoded so that special
 * characters do not break the address.
 */
const endereco = ({ origem, docId, grupo, competencia }: FatoDoDemonstrativo): string | undefined =>
  origem === 'evento'
    ? enderecoDoFinanceiroDosEventos(grupo === 'receita-operacional' ? 'faturas' : 'diarias', competencia)
    : TELAS[origem] && `/app/${TELAS[origem]}?id=${encodeURIComponent(docId)}`

const POR_PAGINA = 50

const COLUNAS: Coluna<Lancamento>[] = [
  {
    key: 'descricao',
    header: 'Lançamento',
    cede: { peso: 1, minimoPx: 220 },
    render({ fato }) {
      const para = endereco(fato)
      return para ? (
        <Link to={para} className="text-marca-700 hover:underline">
          {fato.descricao}
        </Link>
      ) : (
        fato.descricao
      )
    },
  },
  {
    key: 'deQuem',
    header: 'De quem',
    sortable: true,
    accessor: ({ deQuem }) => deQuem,
    render: ({ deQuem }) => deQuem,
  },
  {
    key: 'data',
    header: 'Data',
    sortable: true,
    // The accessor hands over the stored day, while render shows the text made by diaBr.
    accessor: ({ fato }) => fato.data,
    render: ({ fato }) => diaBr(fato.data),
  },
  {
    key: 'valor',
    header: 'Valor',
    align: 'right',
    sortable: true,
    accessor: ({ centavos }) => centavos,
    render: ({ centavos }) => formatarCentavos(centavos),
  },
]

/**
 * Goes from the most specific owner to the most general and stops at the first name found: posto,
 * cliente, setor, empresa. An entry with both a posto and a cliente shows the posto. The chain
 * relies on nomeDe giving null or undefined for an id it has no name for, since an empty text
 * would stop it.
 */
const deQuem = (
  { postoId = '', clienteId = '', centroCustoId = '', empresaId = '' }: FatoDoDemonstrativo,
  nomeDe: NomeNoEixo,
) =>
  nomeDe('posto', postoId) ??
  nomeDe('cliente', clienteId) ??
  nomeDe('setor', centroCustoId) ??
  nomeDe('empresa', empresaId) ??
  '—'

interface Props {
  demonstrativo: Demonstrativo
  linha: LinhaDoDemonstrativo
  coluna: number
  nomeDe: NomeNoEixo
  aoFechar: () => void
}

export function JanelaDosLancamentos({ demonstrativo, linha, coluna, nomeDe, aoFechar }: Props) {
  const lancamentos = useMemo(
    () =>
      lancamentosDaCelula(demonstrativo.linhas, linha, coluna).map(um => ({ ...um, deQuem: deQuem(um.fato, nomeDe) })),
    [demonstrativo, linha, coluna, nomeDe],
  )
  // Adds the same centavos shown in the Valor column, not fato.valorCentavos, so the subtitle
  // agrees with the rows listed. The rows are identified by fato.n, the order of acceptance, which
  // has to be filled in and distinct for them to be told apart.
  const soma = lancamentos.reduce((total, { centavos }) => total + centavos, 0)
  return (
    <Janela
      open
      size="xl"
      title={`${linha.nome} · ${demonstrativo.colunas[coluna]!.rotulo}`}
      subtitulo={`${lancamentos.length} lançamento(s), que somam ${formatarCentavos(soma)}`}
      aoFechar={aoFechar}
    >
      <DataTable columns={COLUNAS} data={lancamentos} getRowId={({ fato }) => String(fato.n)} pageSize={POR_PAGINA} />
    </Janela>
  )
}
