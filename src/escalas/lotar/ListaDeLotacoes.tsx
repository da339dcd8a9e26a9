/*
 * Shows the allocations with search, filters, a shortcut to those needing a check, and batch
 * marking. The rows pass through filtrarEscalas and then buscarEscalas, and the result goes to an
 * empty message, to the day board of one posto, or to the long list. The view (filters, search
 * text, list or board) and the marked ids both belong to the parent; this code reads them and
 * sends changes back through setVista and setMarcadas.
 */
import { CalendarDays } from 'lucide-react'
import { type Dispatch, type SetStateAction, useCallback, useMemo } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { pluralizar } from '@/data/texto/basico'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { type Filtro, opcoesDistintas, opcoesDosValores } from '@/data/ui/listas/opcoes'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useDigitando } from '@/data/ui/listas/useDigitando'
import type { MudarFiltros } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao } from '@/data/ui/pagina/Cartao'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { Atalho } from '../jornada/Atalho'
import type { Lotacao } from '../tipos'
import type { Cadastros } from './cadastros'
import { LinhaDaLotacao } from './LinhaDaLotacao'
import { buscarEscalas, type FiltroDeEscalas, filtrarEscalas, type LinhaDeEscala, SEM_FILTRO } from './listaDeEscalas'
import { QuadroDoPosto } from './QuadroDoPosto'

export interface VistaDaLista extends FiltroDeEscalas {
  busca: string
  /** Só vale com um posto escolhido. */
  quadro: boolean
}

/**
 * Both the starting view and what clearing restores, so clearing also empties the search and
 * leaves the day board.
 */
export const VISTA_ABERTA: VistaDaLista = { ...SEM_FILTRO, busca: '', quadro: false }

type Marcadas = ReadonlySet<string>

interface Props {
  linhas: readonly LinhaDeEscala[]
  cadastros: Cadastros
  hoje: Dia
  vista: VistaDaLista
  /**
   * Called with just the fields that change, such as { busca } or { quadro }.
   */
  setVista: MudarFiltros<VistaDaLista>
  marcadas: Marcadas
  /** Ausente para quem não altera em lote. */
  setMarcadas?: Dispatch<SetStateAction<Marcadas>>
  aoAbrir: (lotacao: Lotacao) => void
}

/**
 * Serves as the block size of the long list and as the number of rows kept while someone is
 * typing.
 */
const POR_BLOCO = 12
const SITUACOES = [
  { id: 'ativas', nome: 'Ativas' },
  { id: 'encerradas', nome: 'Encerradas' },
]
const ZERADAS = [
  { id: 'sim', nome: 'Zerada hoje' },
  { id: 'nao', nome: 'Valendo hoje' },
  { id: 'mes', nome: 'Zerada neste mês' },
  { id: 'mes-anterior', nome: 'Zerada no mês anterior' },
]
/**
 * The keys are the values Segmentos hands back; 'quadro' is compared by name when the view is
 * stored.
 */
const VISTAS = { lista: 'Lista', quadro: 'Quadro dos dias' }

function useFiltros({ linhas, vista, setVista }: Props): Filtro[] {
  // Options come from all the rows, not the filtered ones, so picking a client does not shrink the
  // list of postos. They sit in a memo of their own because vista changes far more often than
  // linhas, and typing should not rescan the rows for options.
  const opcoes = useMemo(
    () => ({
      postos: opcoesDistintas(
        linhas,
        ({ lotacao }) => lotacao.postoId,
        (_, { posto }) => posto,
      ),
      clientes: opcoesDistintas(
        linhas,
        ({ clienteId }) => clienteId,
        (_, { cliente }) => cliente,
      ),
      jornadas: opcoesDosValores(linhas, ({ lotacao }) => lotacao.tipoJornada),
    }),
    [linhas],
  )
  return useMemo(() => {
    // Binds one filter to one field of vista, both ways. The computed key makes the change touch
    // that field alone: filtro('postoId') reads vista.postoId and writes { postoId: valor }.
    const filtro = (campo: keyof FiltroDeEscalas) => ({
      valor: vista[campo],
      aoMudar: (valor: string) => setVista({ [campo]: valor }),
    })
    return [
      { rotulo: 'Cliente', opcoes: opcoes.clientes, ...filtro('clienteId') },
      { rotulo: 'Posto', opcoes: opcoes.postos, ...filtro('postoId') },
      { rotulo: 'Jornada', opcoes: opcoes.jornadas, todos: 'Todas', ...filtro('jornada') },
      { rotulo: 'Situação', opcoes: SITUACOES, todos: 'Todas', ...filtro('situacao') },
      { rotulo: 'Escala zerada', opcoes: ZERADAS, todos: 'Tanto faz', ordenar: false, ...filtro('zerada') },
    ]
  }, [opcoes, vista, setVista])
}

/**
 * Returns a new set and leaves the given one intact, because React ignores a state update that
 * returns the same reference. From {a, b} with ids [b, c], com true gives {a, b, c} and com false
 * gives {a}; removing an id that is not there does nothing.
 */
const comOuSem = (marcadas: Marcadas, ids: readonly string[], com: boolean): Marcadas => {
  const novas = new Set(marcadas)
  for (const id of ids) novas[com ? 'add' : 'delete'](id)
  return novas
}

function Linhas({ linhas, hoje, marcadas, setMarcadas, aoAbrir, digitando }: Props & { digitando: boolean }) {
  // Reads the current marks inside the updater instead of closing over marcadas. That keeps the
  // function the same from render to render, which the memoised rows need, and lets two quick
  // clicks build on each other.
  const marcar = useCallback(
    (id: string) => setMarcadas?.(atuais => comOuSem(atuais, [id], !atuais.has(id))),
    [setMarcadas],
  )
  // The select-all line works on the active rows that passed filters and search, including those
  // not drawn yet. With 30 rows found and 25 active, typing draws 12 but the line still marks 25.
  // Marks on rows outside the current result are kept, and ended rows are never added here.
  const ativas = linhas.filter(({ ativa }) => ativa)
  return (
    <Cartao className="overflow-hidden p-0!">
      {setMarcadas && ativas.length > 0 && (
        <LinhaDeMarcar
          className="gap-3.5 px-3.5"
          checked={ativas.every(({ lotacao }) => marcadas.has(lotacao.id))}
          aoMudar={todas =>
            setMarcadas(
              comOuSem(
                marcadas,
                ativas.map(({ lotacao }) => lotacao.id),
                todas,
              ),
            )
          }
        >
          Marcar {pluralizar(ativas.length, 'lotação ativa', 'lotações ativas')} desta lista
        </LinhaDeMarcar>
      )}
      <ListaLonga
        itens={digitando ? linhas.slice(0, POR_BLOCO) : linhas}
        idDe={({ lotacao }) => lotacao.id}
        porBloco={POR_BLOCO}
        alturaDoItem={58}
      >
        {linha => (
          <LinhaDaLotacao
            linha={linha}
            hoje={hoje}
            marcada={marcadas.has(linha.lotacao.id)}
            aoMarcar={setMarcadas && marcar}
            aoAbrir={aoAbrir}
          />
        )}
      </ListaLonga>
    </Cartao>
  )
}

export function ListaDeLotacoes(props: Props) {
  const { linhas, cadastros, hoje, vista, setVista, aoAbrir } = props
  const { busca } = vista
  // While this is true the list is cut to its first block, which keeps typing light; the counter
  // still uses the full result.
  const digitando = useDigitando(busca)
  const filtros = useFiltros(props)
  const filtradas = useMemo(() => filtrarEscalas(linhas, vista, hoje), [linhas, vista, hoje])
  const achadas = useMemo(() => buscarEscalas(filtradas, busca), [filtradas, busca])
  // Counted over all rows, so the number on the shortcut does not move with filters or search. At
  // zero the shortcut disappears.
  const aConferir = useMemo(() => linhas.filter(({ pendencia }) => pendencia).length, [linhas])
  // The choice between list and board needs a posto that is found in the records. Without one the
  // list is shown, even if vista.quadro is still true.
  const posto = cadastros.postoDe(vista.postoId)
  const limpar = () => setVista(VISTA_ABERTA)
  // Emptiness is tested before the board, so a posto with no matching rows shows the message and
  // not an empty board. The message tells apart a list with no rows at all from filters that hide
  // them, and only the second offers a way to show everything.
  return (
    <>
      <FiltrosDaLista
        busca={
          <CaixaDeBusca valor={busca} aoMudar={texto => setVista({ busca: texto })} placeholder="Nome, cargo, posto" />
        }
        filtros={filtros}
        mostrando={achadas.length}
        total={linhas.length}
        nomeDoItem={['lotação', 'lotações']}
        extraAtivo={!!vista.conferencia}
        aoLimpar={limpar}
      >
        {aConferir > 0 && (
          <Atalho
            marcado={!!vista.conferencia}
            onClick={() => setVista({ conferencia: vista.conferencia ? '' : 'todas' })}
          >
            Precisa de conferência ({aConferir})
          </Atalho>
        )}
        {posto && (
          <div className="col-span-2">
            <Segmentos
              rotulo="Como mostrar o posto"
              opcoes={VISTAS}
              valor={vista.quadro ? 'quadro' : 'lista'}
              aoMudar={como => setVista({ quadro: como === 'quadro' })}
            />
          </div>
        )}
      </FiltrosDaLista>
      {!achadas.length ? (
        <Vazio
          icone={<CalendarDays aria-hidden />}
          titulo={linhas.length ? 'Nenhuma lotação combina com a busca e os filtros' : 'Ninguém está escalado ainda'}
          dica={!linhas.length && 'Monte a equipe de um posto, ou crie a escala de uma pessoa.'}
          acao={
            linhas.length > 0 && (
              <Botao variante="secundario" onClick={limpar}>
                Mostrar todas
              </Botao>
            )
          }
        />
      ) : posto && vista.quadro ? (
        <QuadroDoPosto posto={posto} linhas={achadas} cadastros={cadastros} hoje={hoje} aoAbrir={aoAbrir} />
      ) : (
        <Linhas {...props} linhas={achadas} digitando={digitando} />
      )}
    </>
  )
}
