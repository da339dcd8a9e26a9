/*
 * Draws the schedules screen: today's panel with its alerts, four tabs, a sticky bar for the
 * current selection and the last undoable action, and one window at a time. Loading is split from
 * the screen, so the inner component starts with its records in hand. The list, the bar and the
 * legal limit card meet in two pieces of state, the marked ids and the open window. A proposal
 * from the card or the bar sets both, and an alert either opens a window or moves the list to what
 * it points at.
 */
import { Plus, Users } from 'lucide-react'
import { useCallback, useMemo, useRef, useState } from 'react'
import { useHoje } from '@/data/calendario/useHoje'
import { pluralizar } from '@/data/texto/basico'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useFiltrosDaTela, useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { OutrasAcoes } from '@/data/ui/pagina/OutrasAcoes'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { EmailDoResumo } from '../agenda/EmailDoResumo'
import { AvisoDosDoisRepousos } from '../conferir/AvisoDosDoisRepousos'
import type { Lotacao } from '../tipos'
import { HistoricoDeRemanejos } from '../trocar/HistoricoDeRemanejos'
import { HistoricoDeTrocas } from '../trocar/HistoricoDeTrocas'
import { AvisoDeDesfazer } from './AvisoDeDesfazer'
import type { AcaoDoAlerta } from './alertas'
import { CartaoDoLimiteLegal } from './CartaoDoLimiteLegal'
import type { Cadastros } from './cadastros'
import { JanelaDasEscalas, type Janelas } from './JanelaDasEscalas'
import { ListaDeLotacoes, VISTA_ABERTA, type VistaDaLista } from './ListaDeLotacoes'
import { ListaDeLotes } from './ListaDeLotes'
import type { PropostaDeLote } from './limiteLegal'
import { pessoasDasLinhas } from './listaDeEscalas'
import { PainelDoDia } from './PainelDoDia'
import type { UltimaAcao } from './salvarEdicao'
import { useCadastros, useDireitosNasEscalas } from './useCadastros'
import { usePanoramaDasEscalas } from './usePanoramaDasEscalas'

const TITULO = 'Escalas & Turnos'
/**
 * The keys are the values the tab state holds and the ones compared in the markup, so a new tab
 * needs a key here and a branch there.
 */
const ABAS = { lotacoes: 'Lotações', lotes: 'Lotes', trocas: 'Trocas', remanejos: 'Remanejos' }
/**
 * One shared empty set keeps the same identity, so clearing a selection that is already this set
 * changes no state.
 */
const NENHUMA: ReadonlySet<string> = new Set()

/**
 * Kept apart from EscalasPage so that these hooks run only once cadastros exists and need no
 * loading case.
 */
function Escalas({ cadastros }: { cadastros: Cadastros }) {
  const hoje = useHoje()
  const pode = useDireitosNasEscalas()
  const { linhas, alertas, resumo, limiteLegal, escalas, contratadas } = usePanoramaDasEscalas(
    cadastros,
    hoje,
    pode.zerar,
  )
  const [aba, setAba] = useVistaDaTela('aba', ABAS)
  const [vista, setVista] = useFiltrosDaTela<VistaDaLista>(VISTA_ABERTA)
  const [marcadas, setMarcadas] = useState(NENHUMA)
  const [janela, abrir] = useState<Janelas | null>(null)
  const [ultima, setUltima] = useState<UltimaAcao | null>(null)
  const abas = useRef<HTMLDivElement>(null)
  // The selection is worked out again from the current rows instead of trusting the stored ids. If
  // three are marked and one of them stops being active, the bar counts two and a batch started
  // from it carries two ids.
  const noLote = useMemo(
    () => linhas.filter(({ ativa, lotacao }) => ativa && marcadas.has(lotacao.id)),
    [linhas, marcadas],
  )

  // The stable identity lets a memoised list skip renders; the state setter never changes, so no
  // dependency is needed.
  const abrirLotacao = useCallback((lotacao: Lotacao) => abrir({ tipo: 'lotacao', lotacao }), [])
  const conferirOLote = (loteId: string) => abrir({ tipo: 'desfazer', loteId })
  // Replaces whatever was marked with the ids in the proposal and opens the batch window in the
  // same update, so the marks in the list agree with what the window is about to change.
  const propor = useCallback((proposta: PropostaDeLote) => {
    setMarcadas(new Set(proposta.escalaIds))
    abrir({ tipo: 'lote', proposta })
  }, [])
  const agir = useCallback(
    (acao: AcaoDoAlerta) => {
      // These two actions already have the shape of a window state, so they are passed on as they
      // are. The others lead to the list.
      if (acao.tipo === 'zerar' || acao.tipo === 'cargos') return abrir(acao)
      setAba('lotacoes')
      // A 'mostrar' action filters by its pending matter; the rest filter by post.
      const foco = acao.tipo === 'mostrar' ? { conferencia: acao.pendencia } : { postoId: acao.postoId }
      // Starts from the open view, not the current one, so an older filter cannot hide the rows
      // the alert refers to. The board is turned on only for 'dias'.
      setVista({ ...VISTA_ABERTA, ...foco, quadro: acao.tipo === 'dias' })
      // Waits for the next frame so that the tab and filter changes can render before the position
      // is measured.
      requestAnimationFrame(() => abas.current?.scrollIntoView({ block: 'center' }))
    },
    [setAba, setVista],
  )

  const acoes = (
    <>
      <OutrasAcoes>
        <EmailDoResumo />
        {pode.criar && (
          <Botao
            variante="secundario"
            icone={<Users aria-hidden size={16} />}
            onClick={() => abrir({ tipo: 'equipe', postoId: vista.postoId })}
          >
            Montar equipe
          </Botao>
        )}
      </OutrasAcoes>
      {pode.criar && (
        <Botao icone={<Plus aria-hidden size={16} />} onClick={() => abrir({ tipo: 'nova', postoId: vista.postoId })}>
          Nova escala
        </Botao>
      )}
    </>
  )
  // Gives false on another tab or with nothing marked. When there is no last action either, the
  // sticky bar has no child nodes and its empty:hidden class removes it. The marks themselves
  // survive a change of tab.
  const selecao = aba === 'lotacoes' && noLote.length > 0 && (
    <div className="flex flex-wrap items-center gap-2">
      <p className="mr-auto text-sm font-medium text-slate-900">
        {pluralizar(noLote.length, 'lotação marcada', 'lotações marcadas')}
      </p>
      <Botao variante="fantasma" onClick={() => setMarcadas(NENHUMA)}>
        Desmarcar
      </Botao>
      {pode.zerar && (
        <Botao variante="secundario" onClick={() => abrir({ tipo: 'zerar', funcionarioIds: pessoasDasLinhas(noLote) })}>
          Zerar a escala…
        </Botao>
      )}
      <Botao onClick={() => propor({ escalaIds: noLote.map(({ lotacao }) => lotacao.id), mudanca: {}, motivo: '' })}>
        Alterar em lote
      </Botao>
    </div>
  )
  return (
    <Pagina>
      <TituloDaPagina titulo={TITULO} acoes={acoes} />
      <AntesDaLista titulo={alertas.length ? `Hoje e o que conferir (${alertas.length})` : 'Hoje'}>
        <PainelDoDia resumo={resumo} alertas={alertas} aoAgir={agir} />
        {limiteLegal &&
          (pode.emLote ? (
            <CartaoDoLimiteLegal plano={limiteLegal} contratadas={contratadas} aoPropor={propor} />
          ) : (
            <AvisoDosDoisRepousos escalas={escalas} />
          ))}
      </AntesDaLista>
      <div ref={abas}>
        <Segmentos rotulo="O que mostrar" opcoes={ABAS} valor={aba} aoMudar={setAba} />
      </div>
      {aba === 'lotacoes' && (
        <ListaDeLotacoes
          linhas={linhas}
          cadastros={cadastros}
          hoje={hoje}
          vista={vista}
          setVista={setVista}
          marcadas={marcadas}
          setMarcadas={pode.emLote ? setMarcadas : undefined}
          aoAbrir={abrirLotacao}
        />
      )}
      {aba === 'lotes' && <ListaDeLotes aoDesfazer={pode.emLote ? conferirOLote : undefined} />}
      {aba === 'trocas' && <HistoricoDeTrocas escalas={cadastros.escalas} />}
      {aba === 'remanejos' && <HistoricoDeRemanejos />}
      <div className="sticky bottom-3 z-10 flex flex-col gap-2 rounded-lg border border-slate-300 bg-white px-3 py-2 shadow-lg empty:hidden">
        {ultima && (
          <AvisoDeDesfazer
            acao={ultima}
            cadastros={cadastros}
            aoConferirOLote={conferirOLote}
            aoDispensar={() => setUltima(null)}
          />
        )}
        {selecao}
      </div>
      {janela && (
        <JanelaDasEscalas
          janela={janela}
          cadastros={cadastros}
          aoFechar={() => abrir(null)}
          aoPoderDesfazer={setUltima}
          aoUsarAsMarcadas={() => setMarcadas(NENHUMA)}
        />
      )}
    </Pagina>
  )
}

export function EscalasPage() {
  const { cadastros, erro } = useCadastros()
  // Loaded records win over an error, so a failure that arrives while data is still held does not
  // take the screen away.
  if (cadastros) return <Escalas cadastros={cadastros} />
  return (
    <Pagina>
      <TituloDaPagina titulo={TITULO} />
      {erro ? (
        <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as escalas')} />
      ) : (
        <Esqueleto linhas={8} altura="h-14" />
      )}
    </Pagina>
  )
}
