/*
 * Lists the people of a closed payroll in a searchable, sortable table and opens a window with the
 * detail of the chosen row. The search text lives in the screen filters, while the open row is
 * local state: opening a row sets it, closing the window sets it back to null. Amounts stay in
 * integer cents through filtering and sorting and are formatted only when drawn. The figures come
 * from the result stored in each row; the INSS base is the one value derived again from it.
 */
import { useMemo, useState } from 'react'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { BlocoDaJanela, Janela } from '@/data/ui/janelas/Janela'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Valores } from '@/data/ui/pagina/Valores'
import { basesDoInssEDoFgts } from '../../calculo/resultado'
import type { ResultadoDaFolha } from '../../calculo/tipos'
import type { FolhaFechada, LinhaDaFolhaFechada as Linha } from '../../folhaFechada'
import { ReabertaQueMudouDeEmpresa } from '../fechar/FechamentoDaPessoa'

/**
 * Shared by the table column and the window's subtitle, so both show the same label. The || also
 * covers an empty name.
 */
const postoDa = (linha: Linha) => linha.postoNome || 'Sem posto'

/**
 * Builds one money column. The key doubles as the field name read from the row's result, so campo
 * has to be one of the four listed totals.
 */
const quantia = (
  campo: 'proventos' | 'descontos' | 'liquido' | 'custoTotal',
  header: string,
  cor = '',
): Coluna<Linha> => ({
  key: campo,
  header,
  align: 'right',
  sortable: true,
  // Sorting works on the raw cents. Formatted text would order wrongly, with 1.000,00 coming
  // before 200,00.
  accessor: ({ r }) => r[campo],
  render: ({ r }) => <span className={`whitespace-nowrap tabular-nums ${cor}`}>{formatarCentavos(r[campo])}</span>,
})

const COLUNAS: Coluna<Linha>[] = [
  {
    key: 'pessoa',
    header: 'Pessoa',
    sortable: true,
    // The sort value is the bare name; the warning badge exists only in render and does not affect
    // the order.
    accessor: linha => linha.funcionarioNome,
    cede: { peso: 1, minimoPx: 150 },
    render: ({ funcionarioNome, r }) => (
      <>
        {funcionarioNome}{' '}
        {r.avisos.length > 0 && <Selo tom="atencao">{pluralizar(r.avisos.length, 'aviso', 'avisos')}</Selo>}
      </>
    ),
  },
  {
    key: 'posto',
    header: 'Posto',
    sortable: true,
    accessor: postoDa,
    render: postoDa,
    cede: { peso: 2, minimoPx: 90 },
  },
  {
    key: 'faltas',
    header: 'Faltas',
    align: 'right',
    sortable: true,
    // Sorting sees the real number, so zero absences sort as 0 even though render shows a dash for
    // them.
    accessor: l => l.faltas,
    render: l => l.faltas || '—',
  },
  quantia('proventos', 'Proventos'),
  quantia('descontos', 'Descontos', 'text-red-700'),
  quantia('liquido', 'Líquido', 'font-semibold text-slate-900'),
  quantia('custoTotal', 'Custo'),
]

/**
 * Returns label and cents pairs ready for the window's lower list. The INSS base goes through
 * basesDoInssEDoFgts because it is computed from the result, unlike its neighbours, which are
 * plain fields.
 */
const encargos = (r: ResultadoDaFolha): [rotulo: string, centavos: number][] => [
  ['INSS', r.inss],
  ['IRRF', r.irrf],
  ['FGTS', r.fgts],
  ['INSS da empresa', r.inssPatronal],
  ['Base do INSS', basesDoInssEDoFgts(r).inss],
  ['Custo total', r.custoTotal],
]

function DetalheDaLinha({ folha, linha, aoFechar }: { folha: FolhaFechada; linha: Linha; aoFechar: () => void }) {
  // memoria may be absent or empty in a closed row. The window then says the row was closed
  // without it instead of rebuilding the calculation, and the totals above still come from r.
  const { r, faltas, memoria } = linha
  const subtitulo = postoDa(linha) + (faltas ? ` · ${faltas} falta(s)` : '')
  return (
    <Janela open aoFechar={aoFechar} title={linha.funcionarioNome} subtitulo={subtitulo}>
      <div className="flex flex-col gap-4">
        <ReabertaQueMudouDeEmpresa folha={folha} paga={linha} />
        <Indicadores
          itens={[
            { rotulo: 'Proventos', valor: formatarCentavos(r.proventos) },
            { rotulo: 'Descontos', valor: formatarCentavos(r.descontos), tom: 'grave' },
            { rotulo: 'Líquido', valor: formatarCentavos(r.liquido), tom: 'ok' },
          ]}
        />
        <BlocoDaJanela titulo="A conta, como foi congelada">
          {memoria?.length ? (
            <Valores
              linhas={memoria.map(({ rotulo, centavos }) => [
                rotulo,
                <span key={rotulo} className={centavos < 0 ? 'text-red-700' : undefined}>
                  {formatarCentavos(centavos)}
                </span>,
              ])}
            />
          ) : (
            <p className="text-sm text-slate-600">Esta linha foi fechada sem a memória da conta.</p>
          )}
        </BlocoDaJanela>
        <div className="rounded-lg bg-slate-50 px-3 py-1">
          <Valores linhas={encargos(r).map(([rotulo, centavos]) => [rotulo, formatarCentavos(centavos)])} />
        </div>
        {r.avisos.length > 0 && (
          <Aviso>
            <ul className="list-disc pl-4">
              {r.avisos.map(aviso => (
                <li key={aviso}>{aviso}</li>
              ))}
            </ul>
          </Aviso>
        )}
      </div>
    </Janela>
  )
}

export function LinhasFechadas({ folha }: { folha: FolhaFechada }) {
  const { linhas } = folha
  const [{ busca }, filtrar] = useFiltrosDaTela({ busca: '' })
  const [aberta, setAberta] = useState<Linha | null>(null)
  // Filters again only when the rows or the search text change. It matches against the stored
  // postoNome, not the fallback label that the table displays.
  const achadas = useMemo(() => linhas.filter(l => textoCasa(busca, l.funcionarioNome, l.postoNome)), [linhas, busca])
  return (
    <>
      <CaixaDeBusca
        valor={busca}
        aoMudar={texto => filtrar({ busca: texto })}
        placeholder="Buscar pessoa ou posto…"
        className="sm:max-w-xs"
      />
      <DataTable
        noEndereco
        columns={COLUNAS}
        data={achadas}
        getRowId={linha => linha.funcionarioId}
        aoAbrir={setAberta}
        aoLimpar={busca ? () => filtrar({ busca: '' }) : undefined}
        emptyMessage="Ninguém com esse nome nesta folha."
      />
      {aberta && <DetalheDaLinha folha={folha} linha={aberta} aoFechar={() => setAberta(null)} />}
    </>
  )
}
