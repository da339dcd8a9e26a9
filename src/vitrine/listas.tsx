/*
 * Demonstrates the list tools on sample people and posts. In ListaDePessoas the search box, the
 * selects and the status indicators all write to one filter object; a memoised step turns it into
 * the visible people, which feed the count and either the table or the cards. Options, suggestions
 * and indicator counts come from the full sample instead, so they stay put while the list narrows.
 * SecaoDeListas adds a period picker and a small post search, whose state is independent of the
 * people list.
 */
import { useMemo, useState } from 'react'
import { diaBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Selo } from '@/data/ui/avisos/Selo'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { BuscaComSugestoes } from '@/data/ui/listas/BuscaComSugestoes'
import { buscarEOrdenar, textoCasa } from '@/data/ui/listas/busca'
import { CaixaDaLinha } from '@/data/ui/listas/CaixaDaLinha'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { BarraFiltros, ContagemDaLista, FiltrosDaLista } from '@/data/ui/listas/filtros'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { filtrarPorValores, opcoesDistintas, opcoesDosValores } from '@/data/ui/listas/opcoes'
import { PeriodoRapido } from '@/data/ui/listas/PeriodoRapido'
import { diasPadraoDoPeriodo, periodoDosUltimosDias } from '@/data/ui/listas/periodo'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useMarcados } from '@/data/ui/listas/useMarcados'
import { Avatar } from '@/data/ui/pagina/Avatar'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { CLIENTES, PESSOAS, type PessoaDeExemplo, POSTOS } from './pessoasDeExemplo'

/**
 * Indexed directly by a person's status, so a new status needs an entry here. The const assertion
 * keeps the tones as literal types instead of widening them to string.
 */
const TOM = { Ativo: 'ok', Férias: 'info', Afastado: 'atencao' } as const

/**
 * Where a column has both, accessor gives the raw value and render the text shown. The badge
 * number is turned into a number because as text '10' would come before '9'. Built outside the
 * component, so the array is the same on each render.
 */
const COLUNAS: Coluna<PessoaDeExemplo>[] = [
  {
    key: 'nome',
    header: 'Nome',
    sortable: true,
    accessor: p => p.nome,
    cede: { peso: 1, minimoPx: 160 },
  },
  { key: 'matricula', header: 'Matrícula', sortable: true, align: 'right', accessor: p => Number(p.matricula) },
  { key: 'cargo', header: 'Cargo', sortable: true, accessor: p => p.cargo },
  { key: 'posto', header: 'Posto', accessor: p => p.posto.nome, cede: { peso: 2, minimoPx: 140 } },
  { key: 'admissao', header: 'Admissão', sortable: true, accessor: p => p.admissao, render: p => diaBr(p.admissao) },
  {
    key: 'situacao',
    header: 'Situação',
    accessor: p => p.status,
    // Colour and text come from the same status, so the meaning does not depend on colour alone.
    render: p => <Selo tom={TOM[p.status]}>{p.status}</Selo>,
  },
  {
    key: 'salario',
    header: 'Salário',
    sortable: true,
    align: 'right',
    // Stays in centavos, so salaries compare as numbers; as formatted text, an amount starting
    // with 9 could come after a larger one starting with 1.
    accessor: p => p.salarioCentavos,
    render: p => formatarCentavos(p.salarioCentavos),
  },
]

/**
 * Gives undefined for an id that is not in CLIENTES, rather than throwing.
 */
const nomeDoCliente = (id: string) => CLIENTES.find(cliente => cliente.id === id)?.nome
/**
 * Built once from all people, so suggestions also offer those whom the current filters hide.
 */
const SUGESTOES = PESSOAS.map(p => ({ id: p.id, nome: p.nome, detalhe: `${p.cargo} · mat. ${p.matricula}` }))

/**
 * Taken from the whole sample, so choosing a role does not remove clients or statuses from the
 * other selects. Clients are told apart by id and shown by name, which is why they need the lookup
 * function.
 */
const OPCOES = {
  cargos: opcoesDosValores(PESSOAS, p => p.cargo),
  clientes: opcoesDistintas(PESSOAS, p => p.posto.clienteId, nomeDoCliente),
  situacoes: opcoesDosValores(PESSOAS, p => p.status),
}

/**
 * The empty string means no choice in each field. It serves as both the starting state and what
 * the clear button restores, search text included.
 */
const SEM_FILTRO = { busca: '', cargo: '', cliente: '', situacao: '' }

/**
 * The card form of a table row, without the checkbox: marking is offered in the table view only.
 */
function CartaoDaPessoa({ pessoa }: { pessoa: PessoaDeExemplo }) {
  return (
    <div className="cartao flex items-center gap-3 p-3">
      <Avatar nome={pessoa.nome} />
      <div className="min-w-0 flex-1">
        <p className="truncate font-medium">{pessoa.nome}</p>
        <p className="truncate text-xs text-slate-600">
          {pessoa.cargo} · {pessoa.posto.nome}
        </p>
      </div>
      <Selo tom={TOM[pessoa.status]}>{pessoa.status}</Selo>
    </div>
  )
}

function ListaDePessoas() {
  const [filtro, setFiltro] = useState(SEM_FILTRO)
  const [vista, setVista] = useState<'tabela' | 'cartoes'>('tabela')
  // Marks are held apart from the filter, so narrowing the list or switching the view does not
  // touch them from here.
  const marcados = useMarcados()
  // Defined inside the component, unlike COLUNAS, because its checkbox needs the marks from the
  // hook above. The person's name goes into the label so that each checkbox can be told apart when
  // read aloud.
  const marcar: Coluna<PessoaDeExemplo> = {
    key: 'marcar',
    header: 'Marcar',
    render: ({ id, nome }) => <CaixaDaLinha rotulo={`Marcar ${nome}`} {...marcados.marca(id)} />,
  }
  // Merges one change into the filter of the current render and keeps the other fields. Changes
  // that belong together must go in a single call, since a second call in the same event would
  // start from the old filter and overwrite the first.
  const mudar = (mudanca: Partial<typeof SEM_FILTRO>) => setFiltro({ ...filtro, ...mudanca })

  // Recomputed only when the filter object is replaced, so ticking a checkbox or switching the
  // view reuses the previous list.
  const pessoas = useMemo(() => {
    // The exact-value filters run first, so the text search has fewer people to go through.
    const noFiltro = filtrarPorValores(PESSOAS, [
      { valor: filtro.cargo, de: p => p.cargo },
      { valor: filtro.cliente, de: p => p.posto.clienteId },
      { valor: filtro.situacao, de: p => p.status },
    ])
    // Searches by name plus the prepared paraBuscar text.
    return buscarEOrdenar(noFiltro, filtro.busca, p => p.nome, { extraDe: p => p.paraBuscar })
  }, [filtro])

  // The table shows 10 rows per page, while the cards receive the whole filtered list inside a box
  // that scrolls by itself.
  return (
    <>
      <AntesDaLista>
        <Indicadores
          itens={OPCOES.situacoes.map(({ id, nome }) => ({
            id,
            rotulo: nome,
            valor: PESSOAS.filter(({ status }) => status === id).length,
            ativo: filtro.situacao === id,
            // Clicking the active status clears it. The status select reads and writes the same
            // field, so the two controls stay in step.
            aoClicar: () => mudar({ situacao: filtro.situacao === id ? '' : id }),
          }))}
        />
      </AntesDaLista>
      <FiltrosDaLista
        busca={
          <BuscaComSugestoes
            valor={filtro.busca}
            aoMudar={busca => mudar({ busca })}
            itens={SUGESTOES}
            placeholder="Nome, matrícula, cargo ou posto…"
          />
        }
        filtros={[
          { rotulo: 'Cargo', valor: filtro.cargo, aoMudar: cargo => mudar({ cargo }), opcoes: OPCOES.cargos },
          {
            rotulo: 'Cliente',
            valor: filtro.cliente,
            aoMudar: cliente => mudar({ cliente }),
            opcoes: OPCOES.clientes,
          },
          {
            rotulo: 'Situação',
            valor: filtro.situacao,
            aoMudar: situacao => mudar({ situacao }),
            opcoes: OPCOES.situacoes,
            todos: 'Todas',
          },
        ]}
        mostrando={pessoas.length}
        total={PESSOAS.length}
        nomeDoItem={['pessoa', 'pessoas']}
        aoLimpar={() => setFiltro(SEM_FILTRO)}
      >
        <Segmentos
          rotulo="Como mostrar"
          valor={vista}
          aoMudar={setVista}
          opcoes={{ tabela: 'Tabela', cartoes: { rotulo: 'Cartões', titulo: 'Os 5.000 de uma vez, sem páginas' } }}
        />
      </FiltrosDaLista>
      {vista === 'tabela' ? (
        <DataTable
          columns={[marcar, ...COLUNAS]}
          data={pessoas}
          getRowId={p => p.id}
          pageSize={10}
          emptyMessage="Ninguém com esse nome. Confira a busca ou limpe os filtros."
        />
      ) : (
        <div className="max-h-[32rem] overflow-y-auto">
          <ListaLonga
            itens={pessoas}
            idDe={p => p.id}
            alturaDoItem={30}
            className="grid gap-2 pb-2 sm:grid-cols-2 xl:grid-cols-3"
          >
            {pessoa => <CartaoDaPessoa pessoa={pessoa} />}
          </ListaLonga>
        </div>
      )}
    </>
  )
}

/**
 * The const assertion lets the state type below be the union of these labels, so a label not
 * listed here fails type checking.
 */
const JANELAS = ['Hoje', 'Semana', 'Quinzena', 'Mês', 'Trimestre', 'Semestre', 'Ano'] as const

export function SecaoDeListas() {
  // Passed as a function so the starting period is worked out on the first render only.
  const [periodo, setPeriodo] = useState(() => periodoDosUltimosDias(diasPadraoDoPeriodo))
  const [janela, setJanela] = useState<(typeof JANELAS)[number]>('Semana')
  const [busca, setBusca] = useState('')
  // Filtered on each render, with the search text tried against both name and status. The same
  // text decides whether the count gets a clear action: with an empty search it receives
  // undefined.
  const postos = POSTOS.filter(posto => textoCasa(busca, posto.nome, posto.status))
  return (
    <div className="flex flex-col gap-4">
      <ListaDePessoas />
      <div className="grid items-start gap-4 lg:grid-cols-2">
        <Cartao>
          <CartaoTitulo>Período</CartaoTitulo>
          <PeriodoRapido valor={periodo} aoMudar={setPeriodo} complemento="— 128 registros" />
        </Cartao>
        <Cartao>
          <CartaoTitulo>Barra de filtros e segmentos</CartaoTitulo>
          <div className="flex flex-col gap-3">
            <BarraFiltros busca={busca} aoBuscar={setBusca} placeholder="Buscar posto…" />
            <ContagemDaLista
              mostrando={postos.length}
              total={POSTOS.length}
              nome="postos"
              aoLimpar={busca ? () => setBusca('') : undefined}
            />
            <Segmentos rotulo="Janela" valor={janela} aoMudar={setJanela} opcoes={JANELAS} />
          </div>
        </Cartao>
      </div>
    </div>
  )
}
