/*
 * Lets the user choose people by client, by post, from the whole staff or one by one, and shows
 * who the choice reaches. The choice belongs to the parent: it arrives as `valor`, and each change
 * leaves through `aoMudar` as a complete new object. The inner parts send only the fields they
 * change, and EscolhaDeQuem merges them into the rest. The list of people is derived from the
 * choice and never stored; the only local state is the search text.
 */
import { X } from 'lucide-react'
import { type ReactNode, useMemo, useState } from 'react'
import { SelecaoComBusca } from '@/data/ui/formulario/Selecao'
import { BuscaComSugestoes } from '@/data/ui/listas/BuscaComSugestoes'
import { CampoDeFiltro, ContagemDaLista, estiloDoFiltro, ListaDoFiltro } from '@/data/ui/listas/filtros'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import {
  type Filtro,
  filtrosVisiveis,
  type OpcaoDeFiltro,
  opcoesDistintas,
  opcoesDosValores,
} from '@/data/ui/listas/opcoes'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Avatar } from '@/data/ui/pagina/Avatar'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import type { Posto } from '@/escalas/tipos'
import { postosAtivos } from '../organizacao/situacaoDoPosto'
import {
  buscarPessoas,
  detalheDaPessoa,
  type EscolhaDePessoas,
  funcaoDaPessoa,
  jornadaDaPessoa,
  MODOS_DA_ESCOLHA,
  type ModoDaEscolha,
  type PessoaDaEscolha,
  pessoasDaEscolha,
  type RefinoDaEscolha,
  SEM_REFINO,
  SITUACOES_DA_ESCOLHA,
} from './escolha'

/**
 * Just the fields used here: `status` for postosAtivos, `clienteId` to keep to one client, `nome`
 * for the label.
 */
type PostoDaEscolha = Pick<Posto, 'id' | 'nome' | 'clienteId' | 'status'>

interface PropsDaEscolha {
  /**
   * The whole staff, before any filter: it gives the total in the count and the options of the
   * refinements. Send a new array when it changes, because the memos compare by identity and would
   * miss a change made in place.
   */
  pessoas: readonly PessoaDaEscolha[]
  clientes: readonly OpcaoDeFiltro[]
  postos: readonly PostoDaEscolha[]
  empresas: readonly OpcaoDeFiltro[]
  valor: EscolhaDePessoas
  aoMudar: (escolha: EscolhaDePessoas) => void
}

/**
 * Tells the user what to do first when no place is chosen or the manual list is empty. The Record
 * type demands a text for any mode added later.
 */
const NINGUEM: Record<ModoDaEscolha, string> = {
  cliente: 'Escolha um cliente para ver as pessoas dele.',
  posto: 'Escolha um ou mais postos para ver as pessoas deles.',
  todos: 'Ninguém no quadro com estes filtros.',
  manual: 'Busque pelo nome e adicione uma pessoa de cada vez.',
}

export function EscolhaDeQuem({ pessoas, clientes, postos, empresas, valor, aoMudar }: PropsDaEscolha) {
  const escolhidas = useMemo(() => pessoasDaEscolha(pessoas, valor), [pessoas, valor])
  // Merges into the `valor` of this render, so two calls in one handler would lose the first.
  // Fields that change together must go in one call, as `modo` and `postoIds` do below.
  const mudar = (mudanca: Partial<EscolhaDePessoas>) => aoMudar({ ...valor, ...mudanca })
  const manual = valor.modo === 'manual'
  // Refinements do not apply to a manual choice, so there the count offers no button to clear
  // them.
  const refinado = !manual && Object.values(valor.refino).some(Boolean)
  // True when the mode needs a place and has none. A client with no posts picked is not such a
  // case, since it already stands for all the client's posts; an empty post list in `posto` mode
  // is.
  const semLugar = valor.modo === 'cliente' ? !valor.clienteId : valor.modo === 'posto' && valor.postoIds.length === 0

  // Changing mode clears the posts but keeps `ids`, `clienteId` and the refinements, so a list
  // built by hand is still there when the user comes back to it.
  return (
    <div className="flex min-w-0 flex-col gap-3">
      <Segmentos
        rotulo="Como escolher as pessoas"
        valor={valor.modo}
        opcoes={MODOS_DA_ESCOLHA}
        // Os postos de um cliente não valem para o outro jeito de escolher.
        aoMudar={modo => mudar({ modo, postoIds: [] })}
      />
      {manual ? (
        <BuscaDePessoa pessoas={pessoas} ids={valor.ids} aoAdicionar={id => mudar({ ids: [...valor.ids, id] })} />
      ) : (
        <>
          <LugarDaEscolha valor={valor} clientes={clientes} postos={postos} mudar={mudar} />
          <Refinos
            pessoas={pessoas}
            empresas={empresas}
            refino={valor.refino}
            mudar={refino => mudar({ refino: { ...valor.refino, ...refino } })}
          />
        </>
      )}
      <div className="flex flex-wrap items-center justify-between gap-2">
        <ContagemDaLista
          mostrando={escolhidas.length}
          total={pessoas.length}
          nome="pessoas"
          aoLimpar={refinado ? () => mudar({ refino: SEM_REFINO }) : undefined}
        />
        {manual && valor.ids.length > 0 && (
          <Botao variante="escritorio" onClick={() => mudar({ ids: [] })}>
            Tirar todas
          </Botao>
        )}
      </div>
      <div className="max-h-80 overflow-y-auto rounded-lg border border-slate-200 bg-white">
        {escolhidas.length === 0 ? (
          <MensagemVazia message={semLugar || manual ? NINGUEM[valor.modo] : 'Ninguém aqui com estes filtros.'} />
        ) : (
          <ListaLonga itens={escolhidas} idDe={({ ficha }) => ficha.id} alturaDoItem={52}>
            {pessoa => (
              <LinhaDaPessoa pessoa={pessoa}>
                {manual && (
                  <BotaoIcone
                    title={`Tirar ${pessoa.ficha.nome ?? 'a pessoa'}`}
                    onClick={() => mudar({ ids: valor.ids.filter(id => id !== pessoa.ficha.id) })}
                  >
                    <X aria-hidden size={16} />
                  </BotaoIcone>
                )}
              </LinhaDaPessoa>
            )}
          </ListaLonga>
        )}
      </div>
    </div>
  )
}

/**
 * The minimum height must agree with the `alturaDoItem` of 52 given to ListaLonga: `min-h-13` is
 * 13 steps of 4 px on Tailwind's default scale. Both texts are truncated to one line so that a
 * long name does not make the row taller. `||` also covers an empty name, which `??` would let
 * through.
 */
const LinhaDaPessoa = ({ pessoa, children }: { pessoa: PessoaDaEscolha; children?: ReactNode }) => (
  <div className="flex min-h-13 items-center gap-3 border-b border-slate-100 px-3 py-1.5">
    <Avatar nome={pessoa.ficha.nome} tamanho={28} />
    <div className="min-w-0 flex-1">
      <p className="truncate text-sm font-medium">{pessoa.ficha.nome || 'sem nome'}</p>
      <p className="truncate text-xs text-slate-600">{detalheDaPessoa(pessoa)}</p>
    </div>
    {children}
  </div>
)

/**
 * Used both to cut the results and as `teto`, so the search box is told the same limit that was
 * applied.
 */
const SUGESTOES = 8

interface PropsDaBusca {
  pessoas: readonly PessoaDaEscolha[]
  ids: readonly string[]
  aoAdicionar: (id: string) => void
}

function BuscaDePessoa({ pessoas, ids, aoAdicionar }: PropsDaBusca) {
  const [busca, setBusca] = useState('')
  // Cuts before mapping, so the detail text is built for at most eight people and not for every
  // match.
  const sugestoes = useMemo(
    () =>
      buscarPessoas(pessoas, busca)
        .slice(0, SUGESTOES)
        .map(pessoa => ({ id: pessoa.ficha.id, nome: pessoa.ficha.nome ?? '', detalhe: detalheDaPessoa(pessoa) })),
    [pessoas, busca],
  )
  return (
    <BuscaComSugestoes
      valor={busca}
      aoMudar={setBusca}
      itens={sugestoes}
      teto={SUGESTOES}
      rotulo="Buscar a pessoa"
      placeholder="Nome, matrícula, função ou posto…"
      rotuloDaAcao={({ id }) => (ids.includes(id) ? 'já está na lista' : 'adicionar')}
      aoEscolher={({ id }) => {
        // People already chosen stay among the suggestions, labelled as such, so this test is what
        // keeps an id from entering the list twice. The search is cleared in both cases.
        if (!ids.includes(id)) aoAdicionar(id)
        setBusca('')
      }}
      className="sm:max-w-md"
    />
  )
}

interface PropsDoLugar {
  valor: EscolhaDePessoas
  clientes: readonly OpcaoDeFiltro[]
  postos: readonly PostoDaEscolha[]
  mudar: (mudanca: Partial<EscolhaDePessoas>) => void
}

function LugarDaEscolha({ valor, clientes, postos, mudar }: PropsDoLugar) {
  const { modo, clienteId, postoIds } = valor
  const porCliente = modo === 'cliente'
  // Whole staff needs no place. Leaving early is allowed because this component calls no hooks;
  // one added later would have to come before this line.
  if (modo === 'todos') return null
  // Chosen posts leave the options, which prevents duplicates. With client c1 owning p1 and p2,
  // and p1 already picked, only p2 is offered, provided it is active.
  const aEscolher = postosAtivos(postos).filter(
    posto => !postoIds.includes(posto.id) && (!porCliente || posto.clienteId === clienteId),
  )
  // No posts means opposite things in the two modes: all of the client's posts in one, nobody in
  // the other. The placeholder tells them apart.
  const vazio = porCliente && postoIds.length === 0 ? 'Todos os postos do cliente' : 'Adicionar posto…'

  // A new client empties the posts, which belonged to the previous one. The post selector keeps
  // its value at "" because each pick goes to the list below and the field is then ready for
  // another; `valor &&` ignores an empty pick.
  return (
    <div className="flex flex-col gap-2">
      <div className="grid gap-x-3 gap-y-2.5 sm:flex sm:flex-wrap [&>*]:sm:w-72">
        {porCliente && (
          <CampoDeFiltro nome="Cliente">
            <SelecaoComBusca
              ordenar
              value={clienteId}
              aoEscolher={clienteId => mudar({ clienteId, postoIds: [] })}
              className={estiloDoFiltro}
              vazio="Escolha o cliente"
              opcoes={clientes}
            />
          </CampoDeFiltro>
        )}
        {(!porCliente || clienteId) && (
          <CampoDeFiltro nome="Postos">
            <SelecaoComBusca
              ordenar
              value=""
              aoEscolher={valor => valor && mudar({ postoIds: [...postoIds, valor] })}
              className={estiloDoFiltro}
              vazio={vazio}
              opcoes={aEscolher}
            />
          </CampoDeFiltro>
        )}
      </div>
      {postoIds.length > 0 && (
        <ul aria-label="Postos escolhidos" className="flex flex-wrap gap-1.5">
          {postoIds.map(id => {
            // Looks in all the posts, not in the ones still on offer, so a post that is no longer
            // active keeps its name. An unknown id still gets a button and can be taken out.
            const nome = postos.find(posto => posto.id === id)?.nome ?? 'posto sem nome'
            return (
              <li key={id}>
                <button
                  type="button"
                  aria-label={`Tirar o posto ${nome}`}
                  onClick={() => mudar({ postoIds: postoIds.filter(outro => outro !== id) })}
                  className="flex min-h-8 max-w-full items-center gap-1.5 rounded-full bg-marca-50 pr-2 pl-3 text-sm text-marca-800 hover:bg-marca-100 max-sm:min-h-11"
                >
                  <span className="min-w-0 truncate">{nome}</span>
                  <X aria-hidden size={14} className="shrink-0" />
                </button>
              </li>
            )
          })}
        </ul>
      )}
    </div>
  )
}

interface PropsDosRefinos {
  pessoas: readonly PessoaDaEscolha[]
  empresas: readonly OpcaoDeFiltro[]
  refino: RefinoDaEscolha
  mudar: (refino: Partial<RefinoDaEscolha>) => void
}

function Refinos({ pessoas, empresas, refino, mudar }: PropsDosRefinos) {
  // The options come from the whole staff and not from the people already filtered, so choosing a
  // company does not shorten the lists of functions or schedules.
  const opcoes = useMemo(() => {
    // Indexes the names once, instead of searching the companies again for each id.
    const nomes = new Map(empresas.map(({ id, nome }) => [id, nome]))
    return {
      empresaId: opcoesDistintas(
        pessoas,
        ({ ficha }) => ficha.empresaId,
        id => nomes.get(id),
      ),
      funcao: opcoesDosValores(pessoas, funcaoDaPessoa),
      jornada: opcoesDosValores(pessoas, jornadaDaPessoa),
      situacao: SITUACOES_DA_ESCOLHA,
    }
  }, [pessoas, empresas])

  // `ordenar` is true unless told otherwise; the situation passes false to keep the order of
  // SITUACOES_DA_ESCOLHA.
  const filtro = (campo: keyof RefinoDaEscolha, rotulo: string, todos: string, ordenar = true): Filtro => ({
    rotulo,
    todos,
    ordenar,
    opcoes: opcoes[campo],
    valor: refino[campo],
    // Sends one field; the parent merges it into the other refinements, which stay as they were.
    aoMudar: id => mudar({ [campo]: id }),
  })
  // filtrosVisiveis decides which of these appear. The label is also the React key, so no two may
  // be equal.
  const filtros = [
    filtro('empresaId', 'Empresa', 'Todas'),
    filtro('funcao', 'Função', 'Todas'),
    filtro('jornada', 'Escala', 'Todas'),
    filtro('situacao', 'Situação', 'Todas', false),
  ]
  return (
    <div className="grid grid-cols-2 gap-x-3 gap-y-2.5 sm:flex sm:flex-wrap">
      {filtrosVisiveis(filtros).map(visivel => (
        <ListaDoFiltro key={visivel.rotulo} {...visivel} />
      ))}
    </div>
  )
}
