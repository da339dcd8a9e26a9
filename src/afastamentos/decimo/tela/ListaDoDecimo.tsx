/*
 * Lists the people with a 13º in the year, with filters, a spreadsheet export and a window with
 * one person's details. The filter hook supplies both the test that decides who is visible and the
 * map of postings shown under each name. The table and the export share the same visible rows, so
 * the file holds what the filters let through. Opening a row stores just the person's id, and the
 * details are looked up again in the current items.
 */
import { useMemo, useState } from 'react'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Selo } from '@/data/ui/avisos/Selo'
import { Janela } from '@/data/ui/janelas/Janela'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { BotaoDeExportar } from '@/data/ui/pagina/BotaoDeExportar'
import { Painel } from '@/data/ui/pagina/Pagina'
import type { PostoDaPessoa } from '@/escalas/jornada/lotacao'
import { baixarCsv, nomeDoCsvDaFolha } from '@/folha/contas/exportacaoContador'
import { AVISO_SEM_MEDIA } from '@/folha/decimo/calcularDecimo'
import { avisoDaPensaoDoDecimo } from '@/folha/decimo/pensaoDoDecimo'
import { FiltrosDasPessoas, useFiltroDasPessoas } from '../../ferias/tela/FiltrosDasPessoas'
import { csvDoDecimo } from '../csvDoDecimo'
import type { ItemDoDecimo } from '../itensDoDecimo'
import { DetalheDoDecimo } from './DetalheDoDecimo'

/**
 * Each badge marks something to check before paying, with the explanation in its title where there
 * is one. The term, pension and missing-average badges are held back for dismissed people, who
 * show 'na rescisão' instead; the balance, INSS and late-leave badges appear for them too.
 */
const CelulaDaPessoaDoDecimo = ({
  item: { func, r, desligado, noInss, noTermo, licencaTardia },
  lotacao,
}: {
  item: ItemDoDecimo
  lotacao?: PostoDaPessoa
}) => (
  <div className="min-w-0">
    <p className="flex flex-wrap items-center gap-x-2 font-medium">
      {func.nome}
      {desligado && <Selo>na rescisão</Selo>}
      {r.aDescontarDepoisCentavos > 0 && <Selo tom="atencao">saldo a descontar</Selo>}
      {noInss && (
        <Selo tom="atencao" title={noInss}>
          esteve no INSS
        </Selo>
      )}
      {!desligado && noTermo && (
        <Selo tom="atencao" title={noTermo}>
          já pago num termo
        </Selo>
      )}
      {!desligado && r.abatidoPelaPensaoCentavos > 0 && (
        <Selo tom="atencao" title={avisoDaPensaoDoDecimo(r.abatidoPelaPensaoCentavos)}>
          pensão por tirar
        </Selo>
      )}
      {licencaTardia && (
        <Selo tom="atencao" title={licencaTardia}>
          a compensar
        </Selo>
      )}
      {!desligado && r.avisos.includes(AVISO_SEM_MEDIA) && (
        <Selo discreto title={AVISO_SEM_MEDIA}>
          sem média
        </Selo>
      )}
    </p>
    <p className="truncate text-xs text-slate-600">
      {[func.cargo || 'Sem cargo', lotacao?.postoNome].filter(Boolean).join(' · ')}
    </p>
  </div>
)

/**
 * One column is generated per amount. `as const` keeps the keys as literal types, so `r[key]` is
 * checked against the calculation result and a misspelled key fails to compile.
 */
const VALORES = (
  [
    ['brutoCentavos', '13º bruto'],
    ['primeiraParcelaAPagarCentavos', '1ª parcela'],
    ['inssCentavos', 'INSS'],
    ['irrfCentavos', 'IRRF'],
    ['segundaParcelaAPagarCentavos', '2ª parcela'],
  ] as const
).map(
  ([key, header]): Coluna<ItemDoDecimo> => ({
    key,
    header,
    sortable: true,
    align: 'right',
    // Sorting needs the raw cents: as formatted text, R$ 1.000,00 could come before R$ 900,00.
    // Only `render` turns the number into money.
    accessor: ({ r }) => r[key],
    render: ({ r }) => formatarCentavos(r[key]),
  }),
)

export function ListaDoDecimo({ ano, itens }: { ano: number; itens: readonly ItemDoDecimo[] }) {
  const [abertoId, setAbertoId] = useState('')
  // The list of people is memoised so that the filter hook gets the same array until `itens`
  // changes, instead of a new one on each render.
  const filtro = useFiltroDasPessoas(useMemo(() => itens.map(({ func }) => func), [itens]))
  const { passa, lotacoes } = filtro
  const visiveis = useMemo(() => itens.filter(({ func }) => passa(func)), [itens, passa])
  // The search runs over `itens`, not `visiveis`, so a filter that hides the person doesn't close
  // the open window. After a recalculation the window shows the new figures, and it closes if the
  // person is no longer in the list.
  const aberto = itens.find(({ func }) => func.id === abertoId)
  // The columns are rebuilt only when the postings change, because the name cell reads them.
  const colunas = useMemo<Coluna<ItemDoDecimo>[]>(
    () => [
      {
        key: 'nome',
        header: 'Pessoa',
        sortable: true,
        cede: { peso: 1, minimoPx: 200 },
        accessor: ({ func }) => func.nome,
        render: item => <CelulaDaPessoaDoDecimo item={item} lotacao={lotacoes.get(item.func.id)} />,
      },
      { key: 'avos', header: 'Avos', sortable: true, align: 'right', accessor: ({ r }) => r.avos },
      ...VALORES,
    ],
    [lotacoes],
  )

  // The empty message mentions filters only when one is in use, which tells "nobody has a 13º this
  // year" apart from "nobody matches".
  return (
    <>
      <FiltrosDasPessoas filtro={filtro} mostrando={visiveis.length} total={itens.length}>
        <BotaoDeExportar
          disabled={!visiveis.length}
          exportar={() => baixarCsv(csvDoDecimo(ano, visiveis), nomeDoCsvDaFolha(`${ano}-13`, 'decimo-terceiro'))}
          feito="Arquivo do 13º baixado."
        />
      </FiltrosDasPessoas>
      <Painel>
        <DataTable
          noEndereco
          columns={colunas}
          data={visiveis}
          getRowId={({ func }) => func.id}
          aoAbrir={({ func }) => setAbertoId(func.id)}
          emptyMessage={`Ninguém com 13º em ${ano}${filtro.emUso ? ' com estes filtros' : ''}.`}
        />
      </Painel>
      {aberto && (
        <Janela open aoFechar={() => setAbertoId('')} title={aberto.func.nome} subtitulo={`13º de ${ano}`}>
          <DetalheDoDecimo item={aberto} lotacao={lotacoes.get(abertoId)} />
        </Janela>
      )}
    </>
  )
}
