/*
 * Helps find, before an event, faces that the door may fail to recognise or may confuse. One live
 * read of the biometrics feeds three blocks: activating faces that were captured again, checking
 * each portrait against its stored face, and comparing the stored faces with one another. The
 * portrait check starts on a click and runs in the page, reporting progress as it goes, while the
 * comparison starts by itself in a worker. Both panels list people through ItemDoRosto, and a
 * click on a row passes that person's id to the caller.
 */
import { useEffect, useMemo, useRef, useState } from 'react'
import type { Prestador } from '@/cadastro/prestador'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { useComFolga } from '@/data/leituras/useComFolga'
import { loadFaceModels } from '@/data/rosto/face'
import { juntarClasses, pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { BlocoDaJanela, Janela } from '@/data/ui/janelas/Janela'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { Botao } from '@/data/ui/pagina/Botao'
import type { BiometriaFacial } from '@/ponto/tipos'
import { ativarRostosRefeitos } from './ativarRostosRefeitos'
import {
  aindaVale,
  conferirFotos,
  medidasDaConferencia,
  type ResultadoDaConferencia,
  resumoDaConferencia,
} from './conferirFotos'
import { Retrato } from './Retrato'
import { comRostoRefeito, perguntaDeAtivar } from './rostosRefeitos'
import type { AvisoDaSeparacao } from './trabalhadorDaSeparacao'

interface Props {
  prestadores: readonly Prestador[]
  /**
   * Receives the id of the provider whose row was clicked, whichever panel the row is in.
   */
  aoAbrir: (id: string) => void
  aoFechar: () => void
}

export function JanelaDosRostos({ prestadores, aoAbrir, aoFechar }: Props) {
  const { data: rostos, ...leitura } = useColecaoConferida('biometria_eventos')
  // Only active faces enter the map, keyed by funcionarioId, which the panels look up with the
  // provider's id. If one person had two active faces, the later one in the list would win.
  // RostosRefeitos receives the unfiltered list instead, because a face still waiting for
  // activation would be missing from this map.
  const emUso = useMemo(() => new Map(rostos.filter(r => r.ativo).map(r => [r.funcionarioId, r])), [rostos])
  return (
    <Janela
      open
      size="lg"
      title="Conferir os rostos"
      subtitulo="Antes do evento: quem a porta não reconhece, ou pode confundir"
      aoFechar={aoFechar}
      footer={<BotaoCancelar>Fechar</BotaoCancelar>}
    >
      <AguardarLeitura leitura={estadoDasLeituras(leitura)} oQue="os rostos">
        <div className="flex flex-col gap-5 text-sm">
          <RostosRefeitos refeitos={comRostoRefeito(rostos, prestadores)} />
          <PainelDaConferencia prestadores={prestadores} rostos={emUso} aoAbrir={aoAbrir} />
          <PainelDaSeparacao prestadores={prestadores} rostos={emUso} aoAbrir={aoAbrir} />
        </div>
      </AguardarLeitura>
    </Janela>
  )
}

/**
 * Shows nothing unless somebody has a recaptured face that is not yet in use at the door.
 */
function RostosRefeitos({ refeitos }: { refeitos: readonly Prestador[] }) {
  // Failures are shown with the error's own message, so whatever ativarRostosRefeitos throws
  // reaches the user as written.
  const { gravar, gravando } = useGravacao({ frase: erro => (erro as Error).message })
  // This early return must stay below the hook: React needs the same hooks on each render, and the
  // list can become empty while the window is open.
  if (!refeitos.length) return null
  // The question is asked inside gravar. A refusal resolves to null, and ativarRostosRefeitos is
  // not called.
  const ativar = () =>
    gravar(
      async () => ((await pedirConfirmacao(perguntaDeAtivar(refeitos))) ? ativarRostosRefeitos(refeitos) : null),
      'ativar os rostos',
    )
  return (
    <Aviso
      acoes={
        <Botao variante="escritorio" disabled={gravando} onClick={() => void ativar()}>
          {refeitos.length === 1 ? 'Ativar o rosto' : `Ativar ${refeitos.length} rostos`}
        </Botao>
      }
    >
      Ainda sem valer na porta: {pluralizar(refeitos.length, 'rosto refeito', 'rostos refeitos')} no aplicativo de
      campo.
    </Aviso>
  )
}

interface PropsDoPainel {
  prestadores: readonly Prestador[]
  rostos: ReadonlyMap<string, BiometriaFacial>
  aoAbrir: (id: string) => void
}

/**
 * The order here is the order on screen, and cor doubles as the React key, so two groups may not
 * share a colour. A result that matches none of the three tests has no row of its own and appears
 * only in the final count.
 */
const GRUPOS = [
  {
    cor: 'text-red-800',
    titulo: (n: number) => `${n} REPROVADO(S) na autenticação — resolver antes do evento`,
    entra: (r: ResultadoDaConferencia) => r.grave,
  },
  {
    cor: 'text-amber-800',
    titulo: (n: number) => `${n} funcionam, mas valem recaptura com calma`,
    // Excluding grave keeps a result with both flags in the red group alone, so nobody is listed
    // twice between red and amber.
    entra: (r: ResultadoDaConferencia) => !r.grave && r.atencao,
  },
  {
    cor: 'text-slate-700',
    titulo: (n: number) => `${n} não deu para conferir (não é acusação)`,
    entra: (r: ResultadoDaConferencia) => r.problema === 'inconclusivo',
  },
]

function PainelDaConferencia({ prestadores, rostos, aoAbrir }: PropsDoPainel) {
  const notify = useToast()
  const [resultados, setResultados] = useState<readonly ResultadoDaConferencia[]>([])
  // Carries three states: null is idle, 0 means the run has started but its size is unknown, and a
  // positive number is the size reported. The button reads "Conferindo 0 de …" at first and later,
  // for example, "Conferindo 12 de 40".
  const [total, setTotal] = useState<number | null>(null)
  // A ref and not state, because the running check must read the current value rather than the one
  // captured when it began.
  const montado = useRef(true)
  useEffect(() => {
    // Set again on each mount: in development, Strict Mode runs the cleanup and then the effect
    // once more, and without this line the flag would stay false in a mounted panel.
    montado.current = true
    return () => {
      montado.current = false
    }
  }, [])

  async function conferir() {
    // Any value other than null disables the button, so this also prevents a second run while the
    // models are still loading.
    setTotal(0)
    setResultados([])
    try {
      // The models must be ready before the photos are checked. If loading fails, total goes back
      // to null so the user can try again, and no photo is looked at.
      await loadFaceModels()
    } catch {
      setTotal(null)
      return notify('Não consegui carregar a IA para conferir as fotos.', 'error')
    }
    // Each report replaces the partial results, so rows appear while the check is still running.
    // The returned flag tells conferirFotos whether the panel is still mounted.
    const feitos = await conferirFotos(prestadores, rostos, (ate, quantos) => {
      setResultados(ate)
      setTotal(quantos)
      return montado.current
    })
    // After the window closes there is no panel to update, and a summary toast would refer to
    // something the user has already left.
    if (!montado.current) return
    setTotal(null)
    notify(resumoDaConferencia(feitos))
  }

  const fichas = useMemo(() => mapaPorId(prestadores), [prestadores])
  // Results are checked against the current record and face on each render, so one that no longer
  // holds disappears without a new run. The filter also drops people no longer in the list, which
  // is what allows the non-null lookup of the name further down.
  const vistos = resultados.filter(resultado => {
    const ficha = fichas.get(resultado.prestadorId)
    return ficha && aindaVale(resultado, ficha, rostos.get(ficha.id))
  })
  // Counted over the results still valid, not over the whole team: with 40 of them and 37 marked
  // 'ok', the line reads "37 de 40". During a run both numbers grow together.
  const ok = vistos.filter(({ problema }) => problema === 'ok').length
  const graves = vistos.some(({ grave }) => grave)
  return (
    <BlocoDaJanela titulo="Os retratos contra a biometria">
      <div className="flex flex-wrap items-center gap-3">
        <p className="min-w-0 flex-1 basis-64 text-slate-600">
          Lê o retrato de cada pessoa ativa, um por vez, e compara com o rosto que a porta usa.
        </p>
        <Botao variante="secundario" disabled={total !== null} onClick={() => void conferir()}>
          {total === null ? 'Conferir as fotos' : `Conferindo ${resultados.length} de ${total || '…'}`}
        </Botao>
      </div>
      {GRUPOS.map(({ cor, titulo, entra }) => {
        // Groups are recomputed from the valid results, so a heading's number drops as people are
        // dealt with, and an empty group vanishes along with its heading.
        const doGrupo = vistos.filter(entra)
        if (!doGrupo.length) return null
        return (
          <section key={cor} className="mt-3">
            <h4 className={juntarClasses('font-medium', cor)}>{titulo(doGrupo.length)}</h4>
            <ul className="divide-y divide-slate-100">
              {doGrupo.map(resultado => (
                <li key={resultado.prestadorId}>
                  <ItemDoRosto
                    nome={fichas.get(resultado.prestadorId)!.nome}
                    foto={resultado.fotoUrl}
                    recado={resultado.recado}
                    medidas={medidasDaConferencia(resultado)}
                    aoAbrir={() => aoAbrir(resultado.prestadorId)}
                  />
                </li>
              ))}
            </ul>
          </section>
        )
      })}
      {vistos.length > 0 && (
        <>
          <p className={juntarClasses('mt-3 font-medium', graves ? 'text-slate-800' : 'text-emerald-800')}>
            ✓ {ok} de {vistos.length} autenticam: o rosto da foto bate com a biometria guardada e não confunde com
            ninguém da base.
          </p>
          <p className="mt-1 text-xs text-slate-600">
            Como o banco: o VERMELHO aqui é só por medição exata — sem rosto legível, foto que não bate com a biometria
            do dono, ou foto que bate MAIS com outra pessoa da base. Enquadramento feio virou aviso âmbar (funciona, mas
            recapture). A miniatura fica ao lado para a sua conferência.
          </p>
        </>
      )}
    </BlocoDaJanela>
  )
}

/**
 * Thirty seconds, in milliseconds, handed to useComFolga as the slack for following changes in the
 * faces.
 */
const FOLGA_DA_SEPARACAO_MS = 30_000

/** Todos com todos: milhares de rostos dão milhões de comparações, feitas longe da página. */
function useSeparacao(prestadores: readonly Prestador[], deAgora: ReadonlyMap<string, BiometriaFacial>) {
  // Numa noite de evento, os tablets aprendem rostos sem parar: a comparação recomeçaria sempre.
  const rostos = useComFolga(deAgora, FOLGA_DA_SEPARACAO_MS)
  // Starting as a progress notice of zero makes the panel show its counter before the worker has
  // sent anything.
  const [aviso, setAviso] = useState<AvisoDaSeparacao>({ comparados: 0 })
  // A missing status counts as 'Ativo'. People without a face are kept, with an undefined
  // descriptor, so they reach the worker and are part of the total. The memo is essential: the
  // effect below depends on this array, and a new one on each render would restart the worker with
  // every progress message.
  const pessoas = useMemo(
    () =>
      prestadores
        .filter(p => (p.status ?? 'Ativo') === 'Ativo')
        .map(({ id, nome }) => ({ id, nome, descriptor: rostos.get(id)?.descriptor })),
    [prestadores, rostos],
  )
  // Each new list of people gets its own worker. The cleanup terminates the previous one, on a
  // change or on unmount, so an outdated comparison does not go on using the processor.
  useEffect(() => {
    // Building the URL from import.meta.url resolves the worker relative to this module, and
    // keeping it inline is the form bundlers recognise in order to emit the worker as its own
    // script.
    const trabalhador = new Worker(new URL('./trabalhadorDaSeparacao.ts', import.meta.url), { type: 'module' })
    trabalhador.onmessage = ({ data }: MessageEvent<AvisoDaSeparacao>) => setAviso(data)
    // Posting copies the data to the worker's thread, which is why the list was reduced to id,
    // name and descriptor. The handler is attached first, so it is in place for the first reply.
    trabalhador.postMessage(pessoas)
    return () => trabalhador.terminate()
  }, [pessoas])
  return { aviso, total: pessoas.length }
}

/**
 * Sets the order of the sections, from the most urgent down. The level 'bom' is absent on purpose:
 * those people are only counted in the closing sentence. The const assertion keeps each nivel as a
 * literal type for the comparisons below.
 */
const NIVEIS = [
  { nivel: 'risco', cor: 'text-red-800', titulo: 'A porta pode confundir' },
  { nivel: 'atencao', cor: 'text-amber-800', titulo: 'Parecidos, mas a porta separa' },
  { nivel: 'sem-rosto', cor: 'text-slate-700', titulo: 'Sem rosto' },
] as const

function PainelDaSeparacao({ prestadores, rostos, aoAbrir }: PropsDoPainel) {
  const { aviso, total } = useSeparacao(prestadores, rostos)
  // A notice carries either progress or the finished list, and testing for the property tells them
  // apart. While this is null the panel shows only the counter; once the list arrives, the counter
  // gives way to the sections.
  const separados = 'separados' in aviso ? aviso.separados : null
  // The worker is not sent the photos, so they are joined back here by id.
  const fotos = new Map(prestadores.map(({ id, fotoUrl }) => [id, fotoUrl]))
  const bons = separados?.filter(({ nivel }) => nivel === 'bom').length ?? 0
  return (
    <BlocoDaJanela titulo="Quem se parece com quem">
      {'comparados' in aviso && (
        <p role="status" className="text-slate-600 tabular-nums">
          Comparando os rostos entre si… {aviso.comparados} de {total}
        </p>
      )}
      {separados &&
        NIVEIS.map(({ nivel, cor, titulo }) => {
          // filter already produces a new array, so sorting it in place leaves the state
          // untouched. The smallest margin comes first: 0.02 is listed before 0.30, and a missing
          // margin is treated as 0 and goes to the top.
          const doNivel = separados.filter(s => s.nivel === nivel).sort((a, b) => (a.margem ?? 0) - (b.margem ?? 0))
          if (!doNivel.length) return null
          return (
            <details key={nivel} open={nivel === 'risco'} className="mt-2">
              <summary className={juntarClasses('cursor-pointer py-1 font-medium', cor)}>
                {titulo} ({doNivel.length})
              </summary>
              <ul className="divide-y divide-slate-100">
                {doNivel.map(({ id, nome, recado }) => (
                  <li key={id}>
                    <ItemDoRosto nome={nome} foto={fotos.get(id)} recado={recado} aoAbrir={() => aoAbrir(id)} />
                  </li>
                ))}
              </ul>
            </details>
          )
        })}
      {separados && (
        <p className="mt-2 text-slate-600">
          {pluralizar(bons, 'rosto bem separado', 'rostos bem separados')} dos demais.
        </p>
      )}
    </BlocoDaJanela>
  )
}

interface PropsDoItem {
  nome: string
  foto: string | null | undefined
  recado: string
  /**
   * Only the portrait check supplies measurements; without them the third line of the row is not
   * rendered.
   */
  medidas?: string
  aoAbrir: () => void
}

/**
 * The whole row is one button, so the photo and the texts all open the same person. Its explicit
 * type stops it from submitting a form that might surround it.
 */
const ItemDoRosto = ({ nome, foto, recado, medidas, aoAbrir }: PropsDoItem) => (
  <button
    type="button"
    onClick={aoAbrir}
    className="flex w-full items-center gap-3 rounded-md px-1 py-2 text-left hover:bg-slate-50"
  >
    <Retrato nome={nome} url={foto} tamanho={48} />
    <span className="min-w-0 flex-1">
      <span className="block font-medium text-slate-900">{nome}</span>
      <span className="block text-slate-700">{recado}</span>
      {medidas && <span className="block text-xs text-slate-600 tabular-nums">{medidas}</span>}
    </span>
  </button>
)
