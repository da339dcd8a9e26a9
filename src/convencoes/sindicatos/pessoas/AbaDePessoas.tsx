/*
 * Builds the people tab: linhasDasPessoas derives one row per person from the screen object, the
 * filters and the name search narrow those rows, and the result feeds the count, the mark-all box
 * and the table. Filter values and search text go through useFiltrosDaTela, while the marks, the
 * opened row and the exception window are kept apart from them. Opening a row shows the window
 * with its reasons; marking people and pressing the button opens the manual exception for them.
 * Filter options come from the full set of rows, so narrowing one filter does not shrink the
 * choices of another.
 */
import { useDeferredValue, useMemo, useState } from 'react'
import { formatarCnpj } from '@/data/texto/documento'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { BuscaComSugestoes } from '@/data/ui/listas/BuscaComSugestoes'
import { textoCasa } from '@/data/ui/listas/busca'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { type OpcaoDeFiltro, opcoesDistintas, opcoesDosValores } from '@/data/ui/listas/opcoes'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { useMarcados } from '@/data/ui/listas/useMarcados'
import { Botao } from '@/data/ui/pagina/Botao'
import { REGRAS_OPCIONAIS } from '../../regua/chaves'
import { type Cadastros, nomeDaEmpresa } from '../cadastros'
import { colunaDeMarcar } from '../colunaDeMarcar'
import { TextoCorrido } from '../pecas'
import type { TelaDosSindicatos } from '../useTelaDosSindicatos'
import {
  type FiltrosDasPessoas,
  filtrarPessoas,
  PERGUNTAS,
  ROTULOS_DAS_PERGUNTAS,
  SEM_FILTROS,
  TODAS_AS_PERGUNTAS,
} from './filtrosDasPessoas'
import { INTERRUPTORES } from './interruptores'
import { JanelaDaExcecao } from './JanelaDaExcecao'
import { JanelaDoPorque } from './JanelaDoPorque'
import { type LinhaDaPessoa, linhasDasPessoas, VEREDITOS } from './linhasDasPessoas'
import { PainelDosInterruptores } from './PainelDosInterruptores'
import { textosDoDinheiro } from './textosDoDinheiro'

/**
 * These columns depend on nothing but the row, so they sit outside the component. The marking
 * column needs the current marks and is put in front of them at render time.
 */
const COLUNAS: Coluna<LinhaDaPessoa>[] = [
  {
    key: 'convencao',
    header: 'Convenção',
    sortable: true,
    // Yields undefined for a row without an instrument, even though the cell still shows that
    // row's verdict.
    accessor: ({ r }) => r.instrumento?.nome,
    render: ({ r }) => {
      const selo = (
        <Selo tom={VEREDITOS[r.motivo].tom} title={r.porque.join('\n')}>
          {VEREDITOS[r.motivo].rotulo}
        </Selo>
      )
      // With an instrument, its name leads and the verdict badge supports it. Without one, the
      // badge leads and the last entry of porque explains it; at(-1) gives undefined for an empty
      // list.
      return r.instrumento ? (
        <ComApoio apoio={[selo]}>
          <TextoCorrido>{r.instrumento.nome}</TextoCorrido>
        </ComApoio>
      ) : (
        <ComApoio apoio={[r.porque.at(-1)]}>{selo}</ComApoio>
      )
    },
  },
  {
    key: 'esocial',
    header: 'eSocial com a chave',
    // The CNPJ without the key is added only when muda is true. An empty formatted value falls
    // back to "nenhum" there and to a dash in the main line.
    render: ({ cnpjHoje, cnpjComChave, muda }) => (
      <ComApoio apoio={[muda && `sem ela: ${formatarCnpj(cnpjHoje) || 'nenhum'}`]}>
        <span className="whitespace-nowrap tabular-nums">{formatarCnpj(cnpjComChave) || '—'}</span>
      </ComApoio>
    ),
  },
  {
    key: 'dinheiro',
    header: 'Dinheiro',
    render: ({ dinheiro }) => {
      const textos = textosDoDinheiro(dinheiro)
      // Keeps the optional rules for which textosDoDinheiro gave a text and shows their switch
      // names in lower case, so a cell may add "Muda também com: vários acordos".
      const opcionais = REGRAS_OPCIONAIS.filter(regra => textos[regra]).map(regra =>
        INTERRUPTORES[regra].nome.toLowerCase(),
      )
      return (
        <div className="text-xs md:min-w-72 md:max-w-md whitespace-normal">
          <ComApoio apoio={[opcionais.length > 0 && `Muda também com: ${opcionais.join(', ')}`]}>
            {textos.chave}
          </ComApoio>
        </div>
      )
    },
  },
]

/**
 * campo ties a select to one key of the filter state. It is split off before the rest reaches
 * FiltrosDaLista.
 */
type FiltroDaAba = { campo: keyof FiltrosDasPessoas; rotulo: string; opcoes: OpcaoDeFiltro[]; ordenar?: boolean }

/**
 * The first four filters take their options from the rows, while the question filters are
 * generated from PERGUNTAS. Under esocial, the entry muda becomes { id: 'muda', nome: 'Muda de
 * sindicato' }, and that id is what filtrarPessoas later matches. A question added to PERGUNTAS
 * therefore appears here by itself.
 */
const filtrosDaAba = (linhas: readonly LinhaDaPessoa[], { empresas }: Cadastros): FiltroDaAba[] => [
  {
    campo: 'empresaId',
    rotulo: 'Empresa',
    opcoes: opcoesDistintas(
      linhas,
      linha => linha.empresaId,
      id => nomeDaEmpresa(empresas, id),
    ),
  },
  {
    campo: 'postoId',
    rotulo: 'Posto',
    opcoes: opcoesDistintas(
      linhas,
      linha => linha.postoId,
      (_, linha) => linha.postoNome,
    ),
  },
  { campo: 'cargo', rotulo: 'Função', opcoes: opcoesDosValores(linhas, linha => linha.cargo) },
  {
    campo: 'motivo',
    rotulo: 'O que a régua diz',
    opcoes: opcoesDistintas(
      linhas,
      ({ r }) => r.motivo,
      (_, { r }) => VEREDITOS[r.motivo].rotulo,
    ),
  },
  ...TODAS_AS_PERGUNTAS.map(campo => ({
    campo,
    rotulo: ROTULOS_DAS_PERGUNTAS[campo],
    ordenar: false,
    opcoes: Object.entries(PERGUNTAS[campo]).map(([id, [nome]]) => ({ id, nome })),
  })),
]

export function AbaDePessoas({ tela }: { tela: TelaDosSindicatos }) {
  // SEM_FILTROS has no busca key, so the reset handed to filtrar carries no search text; that
  // belongs to the next call.
  const [filtros, filtrar] = useFiltrosDaTela(SEM_FILTROS, 'pessoas')
  const [{ busca }, buscar] = useFiltrosDaTela({ busca: '' }, 'pessoas')
  const [idAberto, setIdAberto] = useState<string | null>(null)
  const [naExcecao, setNaExcecao] = useState(false)
  // Marks are held by person id, apart from the filters: a marked person hidden by a filter still
  // counts on the button and still reaches the exception window, which picks from tela.pessoas.
  const marcados = useMarcados()
  // The input shows busca at once while the filtering follows the deferred value. During the
  // urgent render procurado is still the old one, so the memo of mostradas can be reused and
  // typing stays fluid.
  const procurado = useDeferredValue(busca)
  // Recomputed whenever the tela reference changes, so the memo only helps while the caller keeps
  // that object stable between renders.
  const linhas = useMemo(() => linhasDasPessoas(tela), [tela])
  const mostradas = useMemo(
    () => filtrarPessoas(linhas, filtros).filter(({ nome }) => textoCasa(procurado, nome)),
    [linhas, filtros, procurado],
  )
  const listas = useMemo(
    () =>
      filtrosDaAba(linhas, tela).map(({ campo, ...filtro }) => ({
        ...filtro,
        valor: filtros[campo],
        // Passes a patch with a single key, such as { cargo: id }; the other filters are not part
        // of it.
        aoMudar: (id: string) => filtrar({ [campo]: id }),
      })),
    [linhas, tela, filtros, filtrar],
  )
  const { editar, decidirPeloQuadro } = tela.pode
  // Looks the row up in linhas and not in mostradas, so the window survives a filter that hides
  // the row and shows fresh data after a recompute. An id that has gone finds nothing and no
  // window renders.
  const aberta = idAberto && linhas.find(({ id }) => id === idAberto)

  return (
    <>
      <AntesDaLista titulo="O que a régua já decide">
        <PainelDosInterruptores tela={tela} linhas={linhas} />
        {editar && !decidirPeloQuadro && (
          <Aviso>Você só vê alguns postos: quem trabalha nos outros aparece aqui como se não tivesse posto.</Aviso>
        )}
      </AntesDaLista>
      <FiltrosDaLista
        busca={<BuscaComSugestoes valor={busca} aoMudar={texto => buscar({ busca: texto })} itens={linhas} />}
        filtros={listas}
        mostrando={mostradas.length}
        total={linhas.length}
        nomeDoItem={['pessoa', 'pessoas']}
        aoLimpar={() => filtrar(SEM_FILTROS)}
      />
      {editar && (
        <div className="flex flex-wrap items-center justify-between gap-2">
          <LinhaDeMarcar
            checked={mostradas.length > 0 && mostradas.every(({ id }) => marcados.ids.has(id))}
            aoMudar={todas => marcados.definir(todas ? mostradas.map(({ id }) => id) : [])}
          >
            Marcar todas as da lista
          </LinhaDeMarcar>
          <Botao variante="secundario" disabled={!marcados.ids.size} onClick={() => setNaExcecao(true)}>
            Exceção manual{marcados.ids.size > 0 && ` (${marcados.ids.size})`}
          </Botao>
        </div>
      )}
      <DataTable
        noEndereco="pessoas"
        columns={[
          colunaDeMarcar<LinhaDaPessoa>(
            marcados,
            () => editar,
            ({ cargo, postoNome }) => `${cargo || 'Sem função'} · ${postoNome ?? 'sem posto'}`,
          ),
          ...COLUNAS,
        ]}
        data={mostradas}
        getRowId={({ id }) => id}
        aoAbrir={({ id }) => setIdAberto(id)}
        emptyMessage={linhas.length ? 'Ninguém com estes filtros.' : 'Ninguém na equipe ainda.'}
      />
      {aberta && <JanelaDoPorque tela={tela} linha={aberta} aoFechar={() => setIdAberto(null)} />}
      {naExcecao && (
        <JanelaDaExcecao
          cadastros={tela}
          fichas={tela.pessoas.filter(({ id }) => marcados.ids.has(id))}
          aoFechar={() => setNaExcecao(false)}
          aoGravar={() => {
            // Runs only after a successful save. Clearing the marks keeps the same people from
            // being carried into the next exception, whereas closing without saving leaves them
            // marked.
            setNaExcecao(false)
            marcados.definir([])
          }}
        />
      )}
    </>
  )
}
