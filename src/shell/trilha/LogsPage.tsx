/*
 * Shows the audit trail page by page, with filters, a period, a notice of new entries and an
 * export to a spreadsheet. One filter object, built by `useFiltroDaTela`, feeds the list, the
 * count of new entries and the name of the exported file. Every control changes it through the
 * same `mudar`, which takes only the fields that differ. A shortcut period carries a fixed end
 * moment, `ate`, and that moment moves forward only when the reader picks a period, asks for the
 * new entries or tries again after an error.
 */
import { ChevronLeft, ChevronRight, History } from 'lucide-react'
import { useMemo, useRef, useState } from 'react'
import { agoraEmISO } from '@/data/calendario/fuso'
import { quantidadeComNome } from '@/data/calendario/textos'
import { exportarCsv } from '@/data/csv/csv'
import { useCollection } from '@/data/leituras/ganchos'
import { ACOES } from '@/data/trilha/acoes'
import { ListaDaTrilha } from '@/data/trilha/ListaDaTrilha'
import { type AtalhoDaTrilha, nomeDaPlanilha, type PeriodoDaTrilha } from '@/data/trilha/periodo'
import { lerParaPlanilha } from '@/data/trilha/planilha'
import { type FiltroDaTrilha, useNovasNaTrilha, useTrilha } from '@/data/trilha/useTrilha'
import { useToast } from '@/data/ui/avisos/toasts'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { opcoesDistintas } from '@/data/ui/listas/opcoes'
import { PeriodoDeOpcoes } from '@/data/ui/listas/PeriodoRapido'
import { periodoDosUltimosDias } from '@/data/ui/listas/periodo'
import { useFiltrosDaTela, useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { BotaoDeExportar } from '@/data/ui/pagina/BotaoDeExportar'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { SETORES } from '@/sessao/permissoes/colecoes'

/**
 * The keys are the values of `atalho`; `datas` is the one that carries its own days instead of an
 * end moment.
 */
const ATALHOS = { '48h': '48 horas', '7d': '7 dias', '30d': '30 dias', datas: 'Escolher datas' }

const MODULOS = [...SETORES, 'Outros']

/**
 * An empty string means no restriction. There is no `periodo` here, so clearing the filters with
 * this object keeps the chosen period.
 */
const SEM_FILTRO = { setor: '', acao: '', quemUid: '' }

/**
 * A shortcut is pinned to the moment of the call, so calling this again with the same shortcut
 * gives a later `ate`. `datas` starts from the last seven days.
 */
const abrirPeriodo = (atalho: AtalhoDaTrilha | 'datas'): PeriodoDaTrilha =>
  atalho === 'datas' ? { atalho, dias: periodoDosUltimosDias(7) } : { atalho, ate: agoraEmISO() }

function ExportarATrilha({
  filtro,
  restricoes,
  vazia,
}: Pick<ReturnType<typeof useTrilha>, 'restricoes'> & {
  filtro: FiltroDaTrilha
  vazia: boolean
}) {
  const { ator } = useAuth()
  const notify = useToast()
  // Null means that no export is running. Zero already counts as running, so the test below
  // compares with null and not by truthiness.
  const [lidas, setLidas] = useState<number | null>(null)
  // Kept in a ref so that the stop button, drawn in a later render, reaches the controller of the
  // export under way.
  const parada = useRef<AbortController>(null)

  async function exportar() {
    if (!ator || !restricoes) return
    // An aborted controller stays aborted, so each export needs a new one.
    parada.current = new AbortController()
    setLidas(0)
    try {
      const linhas = await lerParaPlanilha(ator, restricoes, { aoAndar: setLidas, sinal: parada.current.signal })
      exportarCsv(linhas, nomeDaPlanilha(filtro.periodo))
    } catch (erro) {
      // Stopping on request is not a failure: an error that arrives after the abort gives no
      // notice.
      if (!parada.current.signal.aborted) notify(mensagemDeErro(erro, 'exportar a auditoria'), 'error')
    } finally {
      // Runs after success, failure or stop, and brings the export button back.
      setLidas(null)
    }
  }

  if (lidas !== null)
    return (
      <Botao variante="secundario" onClick={() => parada.current?.abort()}>
        Parar <span className="text-slate-500 tabular-nums">{lidas.toLocaleString('pt-BR')} lidos</span>
      </Botao>
    )
  return <BotaoDeExportar disabled={vazia} exportar={exportar} />
}

function PaginasDaTrilha({ entradas, primeira, total, voltar, avancar }: ReturnType<typeof useTrilha>) {
  // With `primeira` at 51 and 10 entries, the last is 60. An empty page would give a number below
  // `primeira`, so this is drawn only when there are entries.
  const ultima = primeira + entradas.length - 1
  return (
    <nav aria-label="Páginas da auditoria" className="flex items-center justify-end gap-1 text-sm text-slate-600">
      <span role="status" className="mr-2 tabular-nums">
        {primeira.toLocaleString('pt-BR')}–{ultima.toLocaleString('pt-BR')}
        {total !== null && ` de ${total.toLocaleString('pt-BR')}`}
      </span>
      <BotaoIcone title="Mais novas" disabled={!voltar} onClick={voltar}>
        <ChevronLeft aria-hidden size={18} />
      </BotaoIcone>
      <BotaoIcone title="Mais antigas" disabled={!avancar} onClick={avancar}>
        <ChevronRight aria-hidden size={18} />
      </BotaoIcone>
    </nav>
  )
}

/** Um atalho vai para o endereço pelo nome: quem abre o link vê as últimas horas de agora. */
function useFiltroDaTela(): [FiltroDaTrilha, (mudanca: Partial<FiltroDaTrilha>) => void] {
  const [campos, filtrar] = useFiltrosDaTela(SEM_FILTRO)
  const [atalho, mudarAtalho] = useVistaDaTela('periodo', ATALHOS)
  const [dias, mudarDias] = useFiltrosDaTela(periodoDosUltimosDias(7))
  // The initializer runs on the first render only. Opening the period on every render would give a
  // new `ate` each time, and the filter would never settle.
  const [periodo, setPeriodo] = useState<PeriodoDaTrilha>(() =>
    atalho === 'datas' ? { atalho, dias } : abrirPeriodo(atalho),
  )
  // The same object comes back until the period or a field changes, so the hooks that receive it
  // don't see a new filter on every render.
  const filtro = useMemo(() => ({ periodo, ...campos }), [periodo, campos])
  return [
    filtro,
    ({ periodo: novo, ...mudanca }) => {
      // The period is split off first and the rest goes to the field filters. A change without a
      // period ends on the next line and leaves the current one as it was.
      filtrar(mudanca)
      if (!novo) return
      setPeriodo(novo)
      mudarAtalho(novo.atalho)
      // Days are recorded only for chosen dates; a shortcut has none and is recorded by name
      // alone.
      if (novo.atalho === 'datas') mudarDias(novo.dias)
    },
  ]
}

export function LogsPage() {
  const [filtro, mudar] = useFiltroDaTela()
  const { data: pessoas } = useCollection('usuarios')
  const trilha = useTrilha(filtro)
  const novas = useNovasNaTrilha(filtro)
  const { entradas, carregando, erro, restricoes } = trilha
  const { periodo, setor, acao, quemUid } = filtro
  const filtrado = !!(setor || acao || quemUid)
  const topo = useRef<HTMLDivElement>(null)
  // Passes undefined through instead of wrapping it, because the page buttons are disabled by the
  // lack of a function. Otherwise it takes the step and then scrolls back to the top of the list.
  const noAlto = (passo: (() => void) | undefined) =>
    passo &&
    (() => {
      passo()
      topo.current?.scrollIntoView()
    })

  return (
    <Pagina>
      <TituloDaPagina
        titulo="Auditoria"
        subtitulo="Quem incluiu, alterou ou excluiu cada registro, e o que mudou."
        acoes={<ExportarATrilha filtro={filtro} restricoes={restricoes} vazia={!entradas.length} />}
      />
      <FiltrosDaLista
        filtros={[
          { rotulo: 'Módulo', valor: setor, aoMudar: valor => mudar({ setor: valor }), opcoes: MODULOS },
          {
            rotulo: 'Ação',
            valor: acao,
            aoMudar: valor => mudar({ acao: valor }),
            opcoes: ACOES,
            todos: 'Todas',
          },
          {
            rotulo: 'Quem',
            valor: quemUid,
            aoMudar: valor => mudar({ quemUid: valor }),
            opcoes: opcoesDistintas(
              pessoas,
              p => p.id,
              (_, p) => p.nome,
            ),
          },
        ]}
        aoLimpar={() => mudar(SEM_FILTRO)}
        periodo={
          <PeriodoDeOpcoes
            valor={periodo.atalho}
            opcoes={ATALHOS}
            aoMudar={atalho => mudar({ periodo: abrirPeriodo(atalho) })}
            porDatas={{
              opcao: 'datas',
              dias: periodo.atalho === 'datas' ? periodo.dias : periodoDosUltimosDias(7),
              aoMudar: dias => mudar({ periodo: { atalho: 'datas', dias } }),
            }}
          />
        }
      />

      {novas.quantas > 0 && (
        <button
          type="button"
          className="alvo self-center rounded-full border border-marca-200 bg-marca-50 px-4 text-sm font-medium text-marca-800 hover:bg-marca-100"
          onClick={() => {
            // O relógio de quem gravou a última pode estar adiantado.
            const ate = [agoraEmISO(), novas.ultimo].sort().at(-1)!
            // The shortcut stays and only `ate` moves, to the later of the two moments: with the
            // clock at 10:00:00 and the last entry at 10:00:05, it becomes 10:00:05. Chosen dates
            // have no `ate` to move.
            if (periodo.atalho !== 'datas') mudar({ periodo: { ...periodo, ate } })
          }}
        >
          {quantidadeComNome(novas.quantas, 'registro novo', 'registros novos')} — mostrar
        </button>
      )}

      {erro ? (
        <ErroComTentar
          mensagem={mensagemDeErro(erro, 'ler a auditoria')}
          aoTentar={() =>
            mudar({ periodo: periodo.atalho === 'datas' ? { ...periodo } : abrirPeriodo(periodo.atalho) })
          }
        />
      ) : entradas.length ? (
        <div ref={topo} className="flex scroll-mt-20 flex-col gap-2">
          <ListaDaTrilha entradas={entradas} atualizando={carregando} />
          <PaginasDaTrilha {...trilha} voltar={noAlto(trilha.voltar)} avancar={noAlto(trilha.avancar)} />
        </div>
      ) : carregando ? (
        <Esqueleto linhas={12} altura="h-10" />
      ) : (
        restricoes && (
          <Vazio
            icone={<History aria-hidden />}
            titulo="Nada registrado neste período"
            dica={filtrado ? 'Tire um dos filtros ou escolha um período maior.' : 'Escolha um período maior.'}
          />
        )
      )}
    </Pagina>
  )
}
