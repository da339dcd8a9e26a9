/*
 * Lists the balance of each benefit account, with filters, totals and a drawer holding the
 * account's history. Rows are built from the latest person records plus the orders, then joined
 * with the employee data; filters narrow them, and both the table and the totals use the narrowed
 * list. The position filter is different in kind: it changes how the balances are calculated, not
 * which rows are shown.
 */
import { useMemo, useState } from 'react'
import { somaDe } from '@/data/empresa/somaDe'
import { useCollection } from '@/data/leituras/ganchos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista, ListaDoFiltro } from '@/data/ui/listas/filtros'
import { filtrarPorValores, type OpcaoDeFiltro, opcoesDistintas } from '@/data/ui/listas/opcoes'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { rotuloDaConta } from '../../contaCorrente/chaveDaConta'
import { rotuloDaCompetencia, valorComSinal } from '../../contaCorrente/textos'
import type { Retrato } from '../../contaCorrente/tipos'
import { BENEFICIOS, ROTULOS_DOS_BENEFICIOS } from '../../pedidos/estados'
import type { PedidoBeneficio } from '../../pedidos/tipos'
import { ExtratoDaPessoa } from './ExtratoDaPessoa'
import { comAsFichas, type LinhaDoExtrato, linhasDoExtrato, noProximoPedido, reservadoDe } from './linhasDoExtrato'
import { colunaDeDinheiro } from './pecas'

/**
 * The field names define the screen's filters, and an empty string means no choice. The same
 * object restores them all when the filters are cleared.
 */
const SEM_FILTROS = { busca: '', beneficio: '', posto: '', sinal: '', quando: '' }

/**
 * The ids are the text of the balance's sign, as compared in the filter below: 5000 cents gives
 * "1", -4000 gives "-1" and zero gives "0". A positive balance is therefore money the company
 * owes.
 */
const SINAIS = [
  { id: '1', nome: 'A empresa deve' },
  { id: '-1', nome: 'Sobrou no cartão' },
  { id: '0', nome: 'Zerado' },
]

type Linha = ReturnType<typeof comAsFichas>[number]

const COLUNAS: Coluna<Linha>[] = [
  {
    key: 'pessoa',
    header: 'Pessoa',
    sortable: true,
    // The accessor keeps the plain name as the column's value, while the render adds the company
    // and the out-of-order note for display.
    accessor: linha => linha.nome,
    render: linha => <ComApoio apoio={[linha.empresaNome, linha.foraDoPedido]}>{linha.nome}</ComApoio>,
  },
  { key: 'conta', header: 'Benefício', sortable: true, accessor: linha => rotuloDaConta(linha.chave) },
  {
    key: 'mes',
    header: 'Apurado até',
    // A flag that is off puts false in the support list instead of a text. The two notes are
    // independent, so a row may carry both.
    render: ({ competencia, semPonto, soSaldo }) => (
      <ComApoio apoio={[semPonto && 'sem ponto', soSaldo && 'sem pedido no mês']}>
        {rotuloDaCompetencia(competencia)}
      </ComApoio>
    ),
  },
  colunaDeDinheiro('Comprado', linha => linha.previsto),
  colunaDeDinheiro('Realizado', linha => linha.realizado),
  colunaDeDinheiro('Diferença', linha => linha.diferenca, valorComSinal),
  colunaDeDinheiro(
    'Saldo',
    linha => linha.extrato.saldo,
    (saldo, { extrato }) => (
      <ComApoio apoio={[reservadoDe(extrato) && `${valorComSinal(reservadoDe(extrato))} reservados`]}>
        <b className="font-semibold">{valorComSinal(saldo)}</b>
      </ComApoio>
    ),
  ),
]

interface Props {
  retratos: readonly Retrato[]
  pedidos: readonly PedidoBeneficio[]
  nomeDoPosto: (postoId: string) => string
}

/**
 * With semOsPedidos the orders are replaced by an empty list, so the balances stand as they were
 * at the end of the settled month, before any order used them. The flag is among the memo's
 * dependencies, so switching it recalculates the rows.
 */
function useLinhas({ retratos, pedidos }: Props, semOsPedidos: boolean) {
  const { data: funcionarios } = useCollection('funcionarios')
  return useMemo(
    () => comAsFichas(linhasDoExtrato(retratos, semOsPedidos ? [] : pedidos), funcionarios),
    [retratos, pedidos, semOsPedidos, funcionarios],
  )
}

export function SaldosDasPessoas(props: Props) {
  const { nomeDoPosto } = props
  const [filtros, filtrar] = useFiltrosDaTela(SEM_FILTROS)
  // Keeps the clicked row itself, so the drawer goes on showing that account even if the filters
  // later remove it from the table.
  const [aberta, abrir] = useState<LinhaDoExtrato | null>(null)
  // Any choice in the position filter means the end of the settled month; the empty default means
  // today, orders included.
  const todas = useLinhas(props, !!filtros.quando)
  // Options come from the unfiltered rows. Taken from the filtered ones, choosing a workplace
  // would remove the others from the list.
  const postos = useMemo(
    () =>
      opcoesDistintas(
        todas.flatMap(({ postos }) => postos),
        String,
        nomeDoPosto,
      ),
    [todas, nomeDoPosto],
  )
  // A row carries a list of workplaces but a single benefit and sign. The name search runs last,
  // over what the value filters let through.
  const linhas = filtrarPorValores(todas, [
    { valor: filtros.beneficio, de: linha => linha.beneficio },
    { valor: filtros.posto, de: linha => linha.postos },
    { valor: filtros.sinal, de: linha => String(Math.sign(linha.extrato.saldo)) },
  ]).filter(({ nome }) => textoCasa(filtros.busca, nome))
  // Builds the props shared by the search box and the lists, tying each control to one field. The
  // search box has no options, hence the empty list it is given.
  const filtro = (campo: keyof typeof filtros, rotulo: string, opcoes: readonly OpcaoDeFiltro[]) => ({
    rotulo,
    opcoes,
    valor: filtros[campo],
    // Sends just the field that changed, under its computed name.
    aoMudar: (id: string) => filtrar({ [campo]: id }),
  })
  // Calculated from the filtered rows, as is the reserved total below, so the indicators follow
  // the filters: choosing one workplace shows the amounts of its accounts alone.
  const { devidoCentavos, sobrouCentavos } = noProximoPedido(linhas)
  // The row id joins company and account key, so equal account keys in two companies remain
  // separate rows. The empty message depends on the unfiltered list, to tell a filter without
  // matches from having no balances at all.
  return (
    <>
      <AntesDaLista>
        <Indicadores
          itens={[
            {
              rotulo: 'A empresa deve',
              apoio: 'no próximo pedido',
              valor: formatarCentavos(devidoCentavos),
            },
            {
              rotulo: 'Sobrou nos cartões',
              apoio: 'sai do próximo pedido',
              valor: formatarCentavos(sobrouCentavos),
            },
            {
              rotulo: 'Reservado',
              apoio: 'em pedidos ainda não aprovados',
              valor: valorComSinal(somaDe(linhas, ({ extrato }) => reservadoDe(extrato))),
            },
          ]}
        />
      </AntesDaLista>
      <FiltrosDaLista
        busca={<CaixaDeBusca {...filtro('busca', 'Busca', [])} placeholder="Buscar pessoa…" />}
        filtros={[
          filtro(
            'beneficio',
            'Benefício',
            BENEFICIOS.map(id => ({ id, nome: ROTULOS_DOS_BENEFICIOS[id] })),
          ),
          filtro('posto', 'Posto', postos),
          filtro('sinal', 'Saldo', SINAIS),
        ]}
        mostrando={linhas.length}
        total={todas.length}
        nomeDoItem={['conta', 'contas']}
        extraAtivo={!!filtros.quando}
        aoLimpar={() => filtrar(SEM_FILTROS)}
      >
        <ListaDoFiltro
          {...filtro('quando', 'Posição', [{ id: 'apuracao', nome: 'No fim do mês apurado' }])}
          todos="De hoje"
        />
      </FiltrosDaLista>
      <DataTable
        noEndereco
        columns={COLUNAS}
        data={linhas}
        getRowId={({ empresaId, chaveLinha }) => `${empresaId}|${chaveLinha}`}
        aoAbrir={abrir}
        emptyMessage={todas.length ? 'Nenhuma conta neste filtro.' : 'Nenhum saldo ainda: apure um mês que já acabou.'}
      />
      <Gaveta aberto={!!aberta} aoFechar={() => abrir(null)} titulo={aberta?.nome} subtitulo={aberta?.empresaNome}>
        {aberta && <ExtratoDaPessoa linha={aberta} />}
      </Gaveta>
    </>
  )
}
