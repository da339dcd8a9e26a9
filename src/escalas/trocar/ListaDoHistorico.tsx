/*
 * Draws a searchable, printable history for any record that has an id and a state; the caller
 * supplies the records and the functions that read posts and people from them. Records pass first
 * through the operation's cut and then through the screen filters, and that second result feeds
 * the list, the counter and the printed sheet alike. The period belongs to the caller, while
 * search, post and state are kept here. LinhaDoHistorico is the row that callers return from
 * children.
 */
import { Printer } from 'lucide-react'
import type { ReactNode } from 'react'
import { type Periodo, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { useRecorteDaOperacao } from '@/data/empresa/useRecorteDaOperacao'
import { useCollection } from '@/data/leituras/ganchos'
import { seNaoVeio } from '@/data/leituras/recebeTudo'
import { abrirPapel } from '@/data/papel/abrir'
import { montarPapel, type Papel } from '@/data/papel/documentoLayout'
import { Selo } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { PeriodoRapido } from '@/data/ui/listas/PeriodoRapido'
import { periodoValido } from '@/data/ui/listas/periodo'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { usePostosVisiveis } from '../usePostosVisiveis'
import type { PedidoDoPapel } from './papeis'
import { DIAS_PARA_TROCAR } from './troca'

/** Abre com o último mês e com o que ainda vem, que é o que se pode desfazer. */
export const usePeriodoDoHistorico = () =>
  useFiltrosDaTela<Periodo>({ de: somarDias(hoje(), -30), ate: somarDias(hoje(), DIAS_PARA_TROCAR) })

interface Props<R> {
  periodo: Periodo
  aoMudarPeriodo: (periodo: Periodo) => void
  registros: readonly R[]
  carregando: boolean
  erro: Error | null
  nome: readonly [singular: string, plural: string]
  vazio: { titulo: string; dica: string }
  /**
   * The keys are compared with registro.estado and the values are the labels shown in the filter
   * and on paper.
   */
  estados: Readonly<Record<string, string>>
  /**
   * A list, because one record may involve more than one post; it counts for a post if any of them
   * matches.
   */
  postosDe: (registro: R) => string[]
  pessoasDe: (registro: R) => (string | null)[]
  papel: (registros: readonly R[], pedido: PedidoDoPapel) => Papel
  /**
   * nomeDoPosto gives undefined for a post that is not among the loaded ones, so the caller must
   * cope with a missing name.
   */
  children: (registro: R, nomeDoPosto: (id: string) => string | undefined) => ReactNode
}

/**
 * An empty string means that the filter is off. The same object is the starting state and what the
 * clear button restores.
 */
const SEM_FILTROS = { busca: '', postoId: '', estado: '' }

export function ListaDoHistorico<R extends { id: string; estado: string }>(props: Props<R>) {
  const { periodo, erro, nome, estados, postosDe, pessoasDe, children } = props
  const notificar = useToast()
  const { nomeExibicao } = useIdentidadeVisual()
  const { data: todosOsPostos } = usePostosVisiveis()
  const recorte = useRecorteDaOperacao(todosOsPostos, useCollection('contratos').data)
  // One post inside the cut is enough to keep the record. The total shown and the choice of empty
  // message start from this list, not from props.registros.
  const registros = props.registros.filter(registro => postosDe(registro).some(recorte.passa))
  // Built from all the loaded posts, not just those in the cut, so a record kept because of one
  // post can still name its other one.
  const nomes = new Map(todosOsPostos.map(posto => [posto.id, posto.nome]))
  const [{ busca, postoId, estado }, setFiltros] = useFiltrosDaTela(SEM_FILTROS)
  // Sends only the field that changed, so the other two filters must survive the call.
  const filtrar = (campo: keyof typeof SEM_FILTROS) => (valor: string) => setFiltros({ [campo]: valor })
  // The three conditions add up: state, post and a text match on the names of the people.
  const visiveis = registros.filter(
    registro =>
      (!estado || registro.estado === estado) &&
      (!postoId || postosDe(registro).includes(postoId)) &&
      textoCasa(busca, ...pessoasDe(registro)),
  )
  // The chosen post joins the options even when no record of the period has it, otherwise changing
  // the period would leave the filter on a value missing from its own list. With records in p2 and
  // p2 and p1 chosen, the options are p2 and p1; an empty choice is dropped by the filter.
  const postos = [...new Set([...registros.flatMap(postosDe), postoId])].filter(Boolean)

  function imprimir() {
    // Filters that are off yield an empty string or undefined and disappear. A search for " Ana "
    // with a state chosen becomes "Ana" in quotes, a dot and the label of the state.
    const filtros = [busca.trim() && `"${busca.trim()}"`, nomes.get(postoId), estados[estado]]
      .filter(Boolean)
      .join(' · ')
    // Prints visiveis, so the paper carries the same records as the screen and states the filters
    // that produced them.
    const papel = props.papel(visiveis, { periodo, filtros, marca: { empresa: nomeExibicao } })
    const problema = abrirPapel(montarPapel(papel), 'a lista')
    if (problema) notificar(problema, 'error')
  }

  function lista() {
    // The order matters: an error wins over loading, and both come before the empty message, so a
    // list that has not arrived is not announced as empty.
    if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, `ler a lista de ${nome[1]}`)} />
    if (props.carregando) return <Esqueleto linhas={4} altura="h-20" />
    // Records exist but the filters hide them, or the period has none: only the second case shows
    // the caller's hint.
    if (!visiveis.length)
      return registros.length ? <Vazio titulo="Nada com essa busca e esses filtros" /> : <Vazio {...props.vazio} />
    return (
      <ListaLonga itens={visiveis} idDe={({ id }) => id} alturaDoItem={92} className="grid gap-2 pb-2">
        {registro => children(registro, id => nomes.get(id))}
      </ListaLonga>
    )
  }

  return (
    <div className="flex min-w-0 flex-col gap-3">
      <div className="flex flex-wrap items-start justify-between gap-3">
        <PeriodoRapido valor={periodo} aoMudar={props.aoMudarPeriodo} />
        <Botao
          variante="secundario"
          icone={<Printer aria-hidden size={16} />}
          disabled={props.carregando || !!erro || !periodoValido(periodo)}
          onClick={imprimir}
        >
          Imprimir
        </Botao>
      </div>
      <FiltrosDaLista
        busca={<CaixaDeBusca valor={busca} aoMudar={filtrar('busca')} placeholder="Buscar pela pessoa…" />}
        filtros={[
          {
            rotulo: 'Posto',
            valor: postoId,
            aoMudar: filtrar('postoId'),
            opcoes: postos.map(id => ({ id, nome: nomes.get(id) ?? seNaoVeio('postos', 'Posto removido') })),
          },
          {
            rotulo: 'Situação',
            todos: 'Todas',
            valor: estado,
            aoMudar: filtrar('estado'),
            opcoes: estados,
            ordenar: false,
          },
        ]}
        mostrando={visiveis.length}
        total={registros.length}
        nomeDoItem={nome}
        deOnde="do período"
        aoLimpar={() => setFiltros(SEM_FILTROS)}
      />
      {lista()}
    </div>
  )
}

interface PropsDaLinha {
  titulo: string
  detalhe: ReactNode
  /** Quem lançou, quem desfez. */
  rastro: readonly (string | null | undefined)[]
  situacao: string
  /**
   * Changes only the tone of the badge; the text comes from situacao.
   */
  valendo: boolean
  acao: ReactNode
}

/**
 * Empty entries of rastro are skipped, so callers can pass conditional lines directly. Each line
 * is also its own React key, so the texts within a row must differ.
 */
export const LinhaDoHistorico = ({ titulo, detalhe, rastro, situacao, valendo, acao }: PropsDaLinha) => (
  <article className="flex flex-wrap items-start gap-x-4 gap-y-2 rounded-lg border border-slate-200 bg-white px-4 py-3">
    <div className="min-w-0 flex-1 basis-64 text-sm break-words">
      <p className="font-medium text-slate-900 tabular-nums">{titulo}</p>
      <p className="text-slate-700">{detalhe}</p>
      {rastro.filter(Boolean).map(linha => (
        <p key={linha} className="mt-0.5 text-xs text-slate-600">
          {linha}
        </p>
      ))}
    </div>
    <div className="flex items-center gap-3">
      {acao}
      <Selo tom={valendo ? 'ok' : 'neutro'}>{situacao}</Selo>
    </div>
  </article>
)
