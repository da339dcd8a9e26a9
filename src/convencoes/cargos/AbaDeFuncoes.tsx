/*
 * Shows one row per job function, with its union category, where that category came from and how
 * many people hold the job today. Rows are computed from the records and settings in `tela`, then
 * filtered by the search text and handed to the table. Opening a row mounts `JanelaDaFuncao` for
 * that job, and this component writes nothing itself.
 */
import { useMemo, useState } from 'react'
import { chaveDoNome } from '@/cadastro/cargos/nomeDeCargo'
import { agruparPor } from '@/data/empresa/agruparPor'
import { pluralizar } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { textoCasa } from '@/data/ui/listas/busca'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { BarraFiltros } from '@/data/ui/listas/filtros'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { funcaoPeloNome } from '../regua/enquadrarPessoa'
import { type Cadastros, quadroDeHoje } from '../sindicatos/cadastros'
import type { TelaDosSindicatos } from '../sindicatos/useTelaDosSindicatos'
import { adicionaisDoCargo } from './catalogoDeAdicionais'
import { empresasComOutraCategoria } from './categoriaPorEmpresa'
import { explicarCategoriaDoCargo, nomesDasFuncoes, ORIGENS_DA_CATEGORIA } from './explicarCategoria'
import { JanelaDaFuncao } from './JanelaDaFuncao'

function linhasDasFuncoes(cadastros: Cadastros) {
  const { config } = cadastros
  // Keeps one entry per person, repeated names included, because the head count below is the size
  // of each group.
  const nasFichas = quadroDeHoje(cadastros).map(({ cargo }) => cargo)
  const procurar = funcaoPeloNome(config.cargos)
  // People are grouped under the registered function's name when one is found, so those whose
  // record spells the job differently count in the same row. An unregistered job is grouped under
  // its own normalised name.
  const porCargo = agruparPor(nasFichas, cargo => chaveDoNome(procurar(cargo)?.nome ?? cargo))
  // The lookup must use the same `chaveDoNome` as the grouping. A registered function held by
  // nobody has no group and shows 0.
  return nomesDasFuncoes(config, nasFichas).map(cargo => ({
    cargo,
    funcao: procurar(cargo),
    categoria: explicarCategoriaDoCargo(config, cargo),
    pessoas: porCargo.get(chaveDoNome(cargo))?.length ?? 0,
  }))
}

const COLUNAS: Coluna<ReturnType<typeof linhasDasFuncoes>[number]>[] = [
  {
    key: 'cargo',
    header: 'Função',
    sortable: true,
    accessor: ({ cargo }) => cargo,
    // A row without `funcao` exists only in people's records. `ativo` is compared with false, so a
    // function that lacks the field is not labelled inactive.
    render: ({ cargo, funcao }) => (
      <ComApoio apoio={[!funcao && 'só nas fichas', funcao?.ativo === false && 'inativa']}>{cargo}</ComApoio>
    ),
  },
  {
    key: 'categoria',
    header: 'Categoria sindical',
    sortable: true,
    accessor: ({ categoria }) => categoria.nome,
    render: ({ categoria, funcao }) => {
      // Gathers up to three remarks; conditions that do not hold leave a falsy entry in the list,
      // as in the column above.
      const outras = empresasComOutraCategoria(funcao)
      const apoio = [
        funcao?.categoriaDiferenciada && 'categoria diferenciada',
        outras > 0 && `outra categoria em ${pluralizar(outras, 'empresa', 'empresas')}`,
        categoria.divergencia && `o vale de hoje segue ${categoria.divergencia.resposta}`,
      ]
      return <ComApoio apoio={apoio}>{categoria.nome ?? '—'}</ComApoio>
    },
  },
  {
    key: 'origem',
    header: 'De onde vem',
    // The badge asks for attention when the category is a guess, is absent, or disagrees with the
    // answer the meal voucher follows. The reason appears as its title.
    render: ({ categoria: { origem, porque, divergencia } }) => (
      <Selo tom={divergencia || origem === 'palpite' || origem === 'nenhuma' ? 'atencao' : 'ok'} title={porque}>
        {ORIGENS_DA_CATEGORIA[origem]}
      </Selo>
    ),
  },
  { key: 'adicional', header: 'Adicional usual', render: ({ cargo }) => adicionaisDoCargo(cargo)?.adicional ?? '—' },
  {
    key: 'pessoas',
    header: 'Pessoas',
    align: 'right',
    sortable: true,
    accessor: ({ pessoas }) => pessoas,
    render: ({ pessoas }) => pessoas,
  },
]

export function AbaDeFuncoes({ tela }: { tela: TelaDosSindicatos }) {
  const [{ busca }, filtrar] = useFiltrosDaTela({ busca: '' }, 'funcoes')
  // Holds the job's name and not the row, so the window works out its data again from the current
  // `tela`. Null means closed.
  const [aberta, setAberta] = useState<string | null>(null)
  const linhas = useMemo(() => linhasDasFuncoes(tela), [tela])
  // Rows open only for someone who may change parameters. The empty message looks at the
  // unfiltered `linhas`, to tell a search without results from a register that has no functions.
  return (
    <>
      <BarraFiltros
        busca={busca}
        aoBuscar={texto => filtrar({ busca: texto })}
        placeholder="Buscar função ou categoria…"
      />
      <DataTable
        noEndereco="funcoes"
        columns={COLUNAS}
        data={linhas.filter(({ cargo, categoria }) => textoCasa(busca, cargo, categoria.nome))}
        getRowId={({ cargo }) => cargo}
        aoAbrir={tela.pode.mudarParametros ? ({ cargo }) => setAberta(cargo) : undefined}
        emptyMessage={
          linhas.length
            ? 'Nenhuma função com essa busca.'
            : 'Nenhuma função. Os cargos se cadastram em Cargos, Setores & Grupos.'
        }
      />
      {aberta && <JanelaDaFuncao tela={tela} cargo={aberta} aoFechar={() => setAberta(null)} />}
    </>
  )
}
