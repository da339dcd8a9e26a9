/*
 * Draws the agenda of events: reads the nights of a chosen period, works out their alerts and
 * splits them into upcoming and past lists of cards. The period from the filters drives the reads
 * of nights, photos and invoices, while the search text only narrows what was already read. A card
 * reports an action through agir, which stores two ids; the matching event and gesture are looked
 * up again on the next render and open a window. Whether the viewer may see values decides if
 * invoices are read and which alerts and numbers are worked out.
 */
import { onde } from '@nuvem/cliente/banco'
import { EyeOff, Plus } from 'lucide-react'
import { type ReactNode, useCallback, useMemo, useState } from 'react'
import { diaBr } from '@/data/calendario/textos'
import { useAgora } from '@/data/calendario/useAgora'
import { useHoje } from '@/data/calendario/useHoje'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { normalizarTexto } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { comParametros, useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { useAuth } from '@/sessao/contexto'
import { atorPode } from '@/sessao/permissoes/ator'
import { usePodeVerValores } from '@/sessao/usePodeVerValores'
import { noitesForaDaFatura } from '../faturas/foraDaFatura'
import { useFotosPorEvento } from '../historico/BotaoDasFotos'
import { JanelaDoEvento } from '../montar/JanelaDoEvento'
import { fimPrevistoDoEvento } from '../noite/horasDaNoite'
import { DIAS_PADRAO_DOS_EVENTOS, normalizarPeriodoDosEventos, periodoDeUltimosDias } from '../noite/periodo'
import { useDadosDosEventos } from '../noite/useDadosDosEventos'
import type { Evento } from '../tipos'
import { type AlertaDoEvento, alertasDoEvento, gravesPrimeiro } from './alertas'
import { CartaoDoEvento } from './CartaoDoEvento'
import { GESTOS_DO_EVENTO } from './gestos'
import { EDITAR_NO_ENDERECO } from './linkParaEditar'
import { SeletorDePeriodoDaAgenda } from './SeletorDePeriodoDaAgenda'

const MINUTO_MS = 60_000
/**
 * One shared array, so a card without alerts receives the same reference on every render; an
 * inline [] would be a new prop each time.
 */
const SEM_ALERTAS: readonly AlertaDoEvento[] = []

/** Encerrada, cancelada ou passada do fim. */
export const jaAconteceu = (evento: Evento, agora: number): boolean =>
  !!evento.encerradoEm || evento.status === 'Cancelado' || (fimPrevistoDoEvento(evento) ?? 0) < agora

/**
 * House, name and date go through the same normalisation as the typed text, so the two sides can
 * be compared with a plain includes.
 */
const buscaDo = ({ localNome, nome, data }: Evento) => normalizarTexto(`${localNome} ${nome} ${diaBr(data)}`)

/**
 * Holds ids and not objects, so an open window receives the event as last read and not a copy from
 * the moment of the click.
 */
interface Aberta {
  gesto: string
  eventoId: string
}

export function EventosPage() {
  const { ator } = useAuth()
  const [endereco, trocarEndereco] = useParametrosDaUrl()
  const hoje = useHoje()
  const agora = useAgora(MINUTO_MS)
  const veValores = usePodeVerValores()
  // busca is split off from the rest, so what is left is exactly the period handed to the reads.
  // Typing in the search box filters in memory and does not change the dates asked for.
  const [{ busca, ...periodo }, mudar] = useFiltrosDaTela({
    busca: '',
    ...periodoDeUltimosDias(hoje, DIAS_PADRAO_DOS_EVENTOS, true),
  })
  const dados = useDadosDosEventos(periodo)
  const { eventos, numerosDe, prestadores, carregando, leitura } = dados
  // A failed read counts as not read: both conditions must hold before alerts are worked out or
  // the cards are told that the numbers can be relied on.
  const tudoLido = !leitura.carregando && !leitura.erro
  const fotos = useFotosPorEvento(periodo)
  // The initialiser runs on the first render only. A link carrying an event id opens the edit
  // window if there is an ator who may edit; otherwise the page starts with no window open.
  const [aberta, setAberta] = useState<Aberta | null>(() => {
    const eventoId = endereco.get(EDITAR_NO_ENDERECO)
    return eventoId && ator && atorPode(ator, 'editar') ? { gesto: 'editar', eventoId } : null
  })
  // Kept apart from aberta because a new event has no id to look up; its window receives evento as
  // null.
  const [criando, setCriando] = useState(false)
  // Closes the window of an existing event. The address is touched only when it carries the edit
  // parameter, so closing a window opened from a card leaves it as it is.
  function fechar() {
    setAberta(null)
    // O formulário que um link abriu não se abre outra vez ao recarregar a página.
    if (endereco.has(EDITAR_NO_ENDERECO)) trocarEndereco(comParametros({ [EDITAR_NO_ENDERECO]: '' }), { replace: true })
  }
  // No dependencies are needed because the state setter never changes, so every card gets the same
  // function on every render.
  const agir = useCallback((gesto: string, eventoId: string) => setAberta({ gesto, eventoId }), [])

  const pessoas = useMemo(() => mapaPorId(prestadores), [prestadores])
  // Lower bound for the invoice read, which filters on the end of the invoice period and not its
  // start. With a period from 10 October, an invoice ending on the 12th is read even if it began
  // on the 1st, while one ending on the 9th covers none of these nights. Without a start date no
  // bound is applied.
  const desde = normalizarPeriodoDosEventos(periodo).de
  const { data: faturas } = useCollection(
    veValores ? 'eventos_faturas' : semColecao,
    ...(desde ? [onde('periodoAte', '>=', desde)] : []),
  )
  const foraDaFatura = useMemo(() => noitesForaDaFatura(eventos, numerosDe, faturas), [eventos, numerosDe, faturas])
  // Alerts by event id. The map stays empty until everything is read, and it is worked out again
  // when the clock or the day moves, since several alerts depend on the hour.
  const alertas = useMemo(() => {
    const contexto = { hoje, agora, pessoas, veValores, foraDaFatura }
    // Sem as presenças e as fichas todas, o alerta acusaria quem veio, ou quem tem chave.
    return new Map(tudoLido ? eventos.map(e => [e.id, alertasDoEvento(e, numerosDe(e), contexto)]) : [])
  }, [tudoLido, eventos, numerosDe, hoje, agora, pessoas, veValores, foraDaFatura])
  const procurado = normalizarTexto(busca)
  const achados = eventos.filter(e => !procurado || buscaDo(e).includes(procurado))
  // Past nights go from latest to oldest. A night whose expected end cannot be worked out gives
  // null, taken as 0, which is before now, so it lands here. filter returns a new array, so
  // sorting does not reorder eventos.
  const passados = achados.filter(e => jaAconteceu(e, agora)).sort((a, b) => (a.data < b.data ? 1 : -1))
  // The exact complement of passados, so the two counts in the headings add up to achados.length.
  // Here the nearest date comes first.
  const proximos = achados.filter(e => !jaAconteceu(e, agora)).sort((a, b) => (a.data < b.data ? -1 : 1))
  // Only upcoming nights feed the list at the top. The grave alert of a closed night, such as a
  // missing signature, goes to its card and not here.
  const graves = gravesPrimeiro(proximos.flatMap(e => alertas.get(e.id) ?? [])).filter(a => a.grave)

  // Looked up in eventos and not in achados, so a search does not close an open window. If the
  // event is no longer among those read, the result is undefined and no window is drawn.
  const evento = eventos.find(e => e.id === aberta?.eventoId)
  const gesto = GESTOS_DO_EVENTO.find(g => g.id === aberta?.gesto)

  // Returns false for an empty list, which React draws as nothing, so the heading and the notices
  // beside it vanish together with the cards.
  const lista = (titulo: string, itens: Evento[], avisos?: ReactNode) =>
    itens.length > 0 && (
      <section className="flex flex-col gap-2">
        <div className="flex flex-wrap items-center justify-between gap-x-6 gap-y-2">
          <h2 className="text-sm font-semibold text-slate-900">{titulo}</h2>
          {avisos}
        </div>
        <ListaLonga itens={itens} idDe={({ id }) => id} className="grid gap-2 pb-2 sm:gap-1.5" alturaDoItem={84}>
          {item => (
            <CartaoDoEvento
              evento={item}
              numeros={numerosDe(item)}
              alertas={alertas.get(item.id) ?? SEM_ALERTAS}
              fotos={fotos.get(item.id)}
              ator={ator!}
              hoje={hoje}
              agora={agora}
              veValores={veValores}
              lido={tudoLido}
              aoAgir={agir}
            />
          )}
        </ListaLonga>
      </section>
    )

  // After a failed read the empty-list message is held back, because no results then does not mean
  // there are no nights. While loading, the same place says so instead of claiming that the period
  // is empty.
  return (
    <Pagina>
      <TituloDaPagina
        acoes={
          ator &&
          atorPode(ator, 'inserir') && (
            <Botao icone={<Plus aria-hidden size={16} />} onClick={() => setCriando(true)}>
              Novo evento
            </Botao>
          )
        }
      />
      <FiltrosDaLista
        busca={
          <CaixaDeBusca
            valor={busca}
            aoMudar={texto => mudar({ busca: texto })}
            placeholder="Buscar no período: casa, nome ou data..."
          />
        }
        periodo={
          <SeletorDePeriodoDaAgenda
            rotulo="Período da agenda"
            valor={periodo}
            aoMudar={mudar}
            hoje={hoje}
            futuroAberto
            carregando={carregando}
            total={achados.length}
            unidade={['evento', 'eventos']}
          />
        }
        mostrando={achados.length}
        total={eventos.length}
        nomeDoItem={['evento', 'eventos']}
      />
      {!veValores && (
        <p className="flex items-center gap-1.5 text-sm text-slate-600">
          <EyeOff aria-hidden size={14} className="shrink-0" />
          Valores e faturamento não aparecem para o seu perfil.
        </p>
      )}
      {leitura.erro && <ErroComTentar mensagem={leitura.erro} />}
      {carregando && !achados.length && <Esqueleto linhas={4} altura="h-44" />}
      {lista(
        `📅 Próximos e em operação (${proximos.length})`,
        proximos,
        <AntesDaLista
          naFila
          titulo={`O que resolver antes das noites (${graves.length})`}
          avisos={graves.map(({ chave, texto }) => <Aviso key={chave}>{texto}</Aviso>)}
        />,
      )}
      {lista(`Já aconteceram (${passados.length})`, passados)}
      {!achados.length && !leitura.erro && (
        <Vazio
          titulo={
            carregando
              ? 'Carregando os eventos do período…'
              : procurado
                ? 'Nada bate com a busca neste período.'
                : 'Nenhum evento neste período. Aumente o período acima para ver mais.'
          }
        />
      )}
      {criando && <JanelaDoEvento evento={null} dados={dados} aoFechar={() => setCriando(false)} />}
      {evento && gesto && (
        <gesto.Janela key={`${gesto.id}-${evento.id}`} evento={evento} dados={dados} aoFechar={fechar} />
      )}
    </Pagina>
  )
}
