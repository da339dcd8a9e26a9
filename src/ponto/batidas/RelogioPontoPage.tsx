/*
 * Shows the punches of one day as a live list with totals, an hourly chart, filters and a
 * full-screen mode. The page settles the day, today unless another was picked, and a hook reads
 * the punches and joins them with people, posts and button names into ready rows, newest first.
 * Those rows feed both the summary and the list, so the filters narrow the list without moving the
 * totals. Loading, failure and an empty day are settled before either is drawn.
 */
import { onde } from '@nuvem/cliente/banco'
import { Maximize, Minimize } from 'lucide-react'
import { useEffect, useId, useMemo, useRef, useState } from 'react'
import { empresaNoMes } from '@/cadastro/contrato/empresaDeOrigem'
import { useQuadroDaEquipe } from '@/cadastro/equipe/useQuadroDaEquipe'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaNoFuso, horaDoInstante, limitesDoPeriodo, partesNoFuso } from '@/data/calendario/fuso'
import { useAgora } from '@/data/calendario/useAgora'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { BatidasPorHora } from '@/data/ui/graficos/BatidasPorHora'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { ContagemDaLista } from '@/data/ui/listas/filtros'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useFiltrosDaTela, useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Avatar } from '@/data/ui/pagina/Avatar'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, Painel } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { ehEntrada, mesmoTipo } from '@/escalas/batidas/tiposDeBatida'
import { useEmpresa } from '@/sessao/empresa'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { useLugares } from '../aparelhos/useLugares'
import { useNomesDosBotoes } from '../aparencia/useAparencia'
import { CascoComAbas } from '../CascoComAbas'
import { OndeDigitarBatidas } from '../corrigir/OndeDigitarBatidas'
import { nomesDasBatidas } from '../frequencia/nomesDasBatidas'
import { rotuloDoMetodo } from '../metodoDaBatida'
import type { Ponto } from '../tipos'

type Especie = 'entrada' | 'intervalo' | 'saida'

/**
 * A punch already joined with what the table shows, so that columns, search and totals need no
 * further lookup.
 */
interface Linha {
  ponto: Ponto
  pessoa: string
  posto: string
  nome: string
  especie: Especie
}

/**
 * Apart from `todas`, the keys are the values of `Especie`: the list compares them directly, so a
 * new kind needs its key here too.
 */
const FILTROS = { todas: 'Todas', entrada: 'Entradas', intervalo: 'Intervalos', saida: 'Saídas' }
const TOM_DA_ESPECIE: Record<Especie, Tom> = { entrada: 'ok', intervalo: 'atencao', saida: 'info' }

/**
 * Whatever is neither an entry nor the exit falls to `intervalo`, so the start of a break and the
 * return from it share one filter and one colour.
 */
const especieDe = ({ tipo }: Ponto): Especie =>
  ehEntrada(tipo) ? 'entrada' : mesmoTipo(tipo, 'Saída') ? 'saida' : 'intervalo'

const COLUNAS: Coluna<Linha>[] = [
  {
    key: 'pessoa',
    header: 'Pessoa',
    sortable: true,
    cede: { peso: 1, minimoPx: 180 },
    accessor: ({ pessoa }) => pessoa,
    render: ({ pessoa }) => (
      <span className="flex items-center gap-2">
        <Avatar nome={pessoa} tamanho={28} />
        <span className="truncate font-medium">{pessoa}</span>
      </span>
    ),
  },
  {
    key: 'hora',
    header: 'Hora',
    sortable: true,
    align: 'right',
    // The accessor gives the whole instant and render only the clock time, so two punches shown at
    // the same time can still differ in value.
    accessor: ({ ponto }) => ponto.data,
    render: ({ ponto }) => horaDoInstante(ponto.data),
  },
  {
    key: 'batida',
    header: 'Batida',
    // A disregarded punch keeps its name but loses the colour of its kind, so it does not look
    // like one that counts.
    render: ({ ponto, nome, especie }) =>
      ponto.desconsiderada ? <Selo>{nome} (desconsiderada)</Selo> : <Selo tom={TOM_DA_ESPECIE[especie]}>{nome}</Selo>,
  },
  { key: 'posto', header: 'Posto', sortable: true, cede: { peso: 2, minimoPx: 120 }, accessor: ({ posto }) => posto },
  { key: 'metodo', header: 'Como', sortable: true, accessor: ({ ponto }) => rotuloDoMetodo(ponto.metodo) },
]

/** As batidas do dia, da mais recente para a mais antiga. */
function useBatidasDoDia(dia: Dia) {
  // Desde a véspera: a volta de um jantar que passou da meia-noite tem o nome da saída.
  const { de, ate } = limitesDoPeriodo({ de: somarDias(dia, -1), ate: dia })
  // The window is wider than the day shown: for 2026-08-11 it opens at the start of 2026-08-10.
  // The extra day serves the naming alone and is cut from the rows below.
  const { data, ...leitura } = useCollection('pontos', onde('data', '>=', de), onde('data', '<=', ate))
  const equipe = useQuadroDaEquipe().data
  const { postos } = useLugares()
  const botoes = useNomesDosBotoes()
  const { pertenceEmpresa } = useEmpresa()
  const linhas = useMemo(() => {
    const pessoas = mapaPorId(equipe)
    // Names come from the full reading, before the filter: a punch just after midnight may depend
    // on one from the eve.
    const nomes = nomesDasBatidas(data, botoes)
    // Keeps the punches whose local date is this day and whose person belonged to the chosen
    // company in its month, '2026-08' for '2026-08-11'. Since filter makes a new array, the sort
    // that follows leaves the shared reading untouched. A person missing from the team still gets
    // a row if the company test lets it through, with the name stored in the punch or a dash.
    return data
      .filter(
        ({ data: instante, funcionarioId }) =>
          diaNoFuso(instante) === dia &&
          pertenceEmpresa(empresaNoMes(pessoas.get(funcionarioId) ?? {}, dia.slice(0, 7))),
      )
      .sort((a, b) => b.data.localeCompare(a.data))
      .map(
        (ponto): Linha => ({
          ponto,
          pessoa: pessoas.get(ponto.funcionarioId)?.nome ?? ponto.funcionarioNome ?? '—',
          posto: postos.get(ponto.postoId ?? '')?.nome ?? '—',
          nome: nomes.get(ponto.id) ?? ponto.tipo,
          especie: especieDe(ponto),
        }),
      )
  }, [data, dia, equipe, postos, botoes, pertenceEmpresa])
  // Loading and error here are those of the punches alone; team and posts may arrive later, and
  // the memo then rebuilds the rows with their names.
  return { linhas, ...leitura }
}

function ResumoDoDia({ linhas, agoraHora }: { linhas: readonly Linha[]; agoraHora?: number }) {
  // Disregarded punches stay in the list but enter none of the numbers or the chart.
  const valem = linhas.filter(({ ponto }) => !ponto.desconsiderada)
  // Indexed by local hour and left with holes: punches at 08:10, 08:40 and 12:05 give 2 at index
  // 8, 1 at index 12 and nothing between.
  const porHora: number[] = []
  for (const { ponto } of valem) {
    const { hora } = partesNoFuso(Date.parse(ponto.data))
    porHora[hora] = (porHora[hora] ?? 0) + 1
  }
  // Kept apart because it is both the value and the condition for its warning tone, which zero
  // does not get.
  const foraDoLocal = valem.filter(({ ponto }) => ponto.foraDoLocal).length
  return (
    <>
      <Indicadores
        itens={[
          { rotulo: 'Batidas', valor: valem.length },
          { rotulo: 'Pessoas', valor: new Set(valem.map(({ ponto }) => ponto.funcionarioId)).size },
          { rotulo: 'Pelo rosto', valor: valem.filter(({ ponto }) => ponto.metodo === 'facial').length },
          { rotulo: 'Fora do local', valor: foraDoLocal, tom: foraDoLocal ? 'atencao' : undefined },
        ]}
      />
      <Cartao>
        <CartaoTitulo>Batidas por hora</CartaoTitulo>
        <BatidasPorHora porHora={porHora} agoraHora={agoraHora} />
      </Cartao>
    </>
  )
}

function ListaDoDia({ linhas }: { linhas: readonly Linha[] }) {
  const [filtro, setFiltro] = useVistaDaTela('tipo', FILTROS)
  const [{ busca }, filtrar] = useFiltrosDaTela({ busca: '' })
  // Both conditions must hold: the kind chosen in the segments, and the text found in the person
  // or the post.
  const achadas = linhas.filter(
    ({ especie, pessoa, posto }) => (filtro === 'todas' || especie === filtro) && textoCasa(busca, pessoa, posto),
  )
  return (
    <>
      <div className="flex flex-wrap items-center justify-between gap-3">
        <Segmentos rotulo="Tipo de batida" valor={filtro} opcoes={FILTROS} aoMudar={setFiltro} />
        <CaixaDeBusca
          valor={busca}
          aoMudar={texto => filtrar({ busca: texto })}
          placeholder="Pessoa ou posto…"
          className="w-full sm:w-72"
        />
      </div>
      <ContagemDaLista mostrando={achadas.length} total={linhas.length} nome="batidas" />
      <DataTable
        noEndereco
        columns={COLUNAS}
        data={achadas}
        getRowId={({ ponto }) => ponto.id}
        aoLimpar={busca ? () => filtrar({ busca: '' }) : undefined}
        emptyMessage="Nenhuma batida com esses filtros."
      />
    </>
  )
}

/**
 * The state follows the browser's event rather than the click, so leaving with Esc also updates
 * the button and the background. The returned `caixa` must be attached to the element that is to
 * fill the screen; until then, asking for full screen does nothing.
 */
function useTelaCheia() {
  const caixa = useRef<HTMLDivElement>(null)
  const [cheia, setCheia] = useState(false)
  useEffect(() => {
    const conferir = () => setCheia(document.fullscreenElement !== null)
    document.addEventListener('fullscreenchange', conferir)
    return () => document.removeEventListener('fullscreenchange', conferir)
  }, [])
  return { caixa, cheia, trocar: () => void (cheia ? document.exitFullscreen() : caixa.current?.requestFullscreen()) }
}

export function RelogioPontoPage() {
  const { dataISO: hoje, hora } = partesNoFuso(useAgora())
  // Sem dia escolhido, a tela esquecida aberta vira com a meia-noite.
  const [escolhido, setEscolhido] = useState('')
  // Empty means "follow today", and picking today in the field stores empty again. A fixed
  // '2026-08-05' stays put when the date turns.
  const dia = escolhido || hoje
  const idDoDia = useId()
  const { linhas, carregando, erro, semAcesso } = useBatidasDoDia(dia)
  const { caixa, cheia, trocar } = useTelaCheia()
  // Lack of access takes precedence over a reading error, which is turned into a sentence only
  // when there is one.
  const falha = semAcesso ?? (erro && mensagemDeErro(erro, 'ler as batidas'))

  // The order matters: rows are also empty while loading or after a failure, and testing them
  // first would announce a day without punches.
  function conteudo() {
    if (carregando) return <Esqueleto linhas={7} altura="h-12" />
    if (falha) return <ErroComTentar mensagem={falha} />
    if (!linhas.length)
      return (
        <Painel>
          <Vazio
            titulo="Nenhuma batida neste dia"
            dica={
              <>
                As batidas dos relógios e dos celulares aparecem aqui assim que chegam.
                <OndeDigitarBatidas />
              </>
            }
          />
        </Painel>
      )
    // The current hour goes to the chart only for today; on a past day it would mark an hour that
    // means nothing there.
    return (
      <>
        <AntesDaLista>
          <ResumoDoDia linhas={linhas} agoraHora={dia === hoje ? hora : undefined} />
        </AntesDaLista>
        <ListaDoDia linhas={linhas} />
      </>
    )
  }

  // The ref sits on the outermost element so that tabs, date field and button go along into full
  // screen, where the box needs its own scroll and background.
  return (
    <div ref={caixa} className={cheia ? 'overflow-y-auto bg-slate-50' : undefined}>
      <Pagina>
        <CascoComAbas
          descricao="Cada batida do dia, ao vivo: quem, onde e como."
          acoes={
            <>
              <div data-sem-aviso className="w-40">
                <label htmlFor={idDoDia} className="sr-only">
                  Dia
                </label>
                <CampoData
                  id={idDoDia}
                  value={dia}
                  max={hoje}
                  aoCompletar={novo => novo && setEscolhido(novo === hoje ? '' : novo)}
                />
              </div>
              {document.fullscreenEnabled && (
                <BotaoIcone title={cheia ? 'Sair da tela cheia' : 'Tela cheia'} onClick={trocar}>
                  {cheia ? <Minimize aria-hidden size={18} /> : <Maximize aria-hidden size={18} />}
                </BotaoIcone>
              )}
            </>
          }
        >
          {conteudo()}
        </CascoComAbas>
      </Pagina>
    </div>
  )
}
