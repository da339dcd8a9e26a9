/*
 * Keeps one night's report editable on screen and saves it by itself. Typing goes through mudar
 * into a local edit, a timer or the closing of the screen sends it with gravarAgora, and once the
 * save succeeds the screen goes back to showing the stored document. Report and photo writes are
 * also tracked while they run, so that esperarGravar can hold back a closing until they have
 * reached the server. Photos are saved separately, outside the form.
 */
import { onde, unirNaLista } from '@nuvem/cliente/banco'
import { nuvemAtual } from '@nuvem/cliente/nuvem'
import { iguais } from '@nuvem/comum/consulta'
import { ehMapa } from '@nuvem/comum/valores'
import { useCallback, useEffect, useMemo, useRef, useState } from 'react'
import { comprimirFoto } from '@/data/aparelho/fotos'
import { agoraEmISO } from '@/data/calendario/fuso'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { addItem, deleteItem, updateItem } from '@/data/gravacao/itens'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { gravarComPendencia } from '@/data/offline/gravarComPendencia'
import { temServidor } from '@/data/offline/useTemServidor'
import { useToast } from '@/data/ui/avisos/toasts'
import type { Evento } from '@/eventos/tipos'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { ConteudoDoRelatorio, FotoDoRelatorio, RelatorioDaNoite } from '../tipos'
import { presencasNoRelatorio } from './presencasNoRelatorio'
import { DO_SERVIDOR_NO_RELATORIO } from './regrasDeGravacao'
import { conferirRelatorio, normalizarRelatorio, relatorioFechado } from './relatorio'

/** Depois da última tecla. */
const PAUSA_MS = 700
/** Quem escreve sem parar não fica com tudo por gravar. */
const MAXIMO_POR_GRAVAR_MS = 2_000
/**
 * Given once to the wait for running writes and again to the emptying of the queue.
 */
const ESPERA_DO_SERVIDOR_MS = 8_000

/**
 * These fields are removed from both sides of the comparison, so an edit never sends them back.
 */
const FORA_DO_FORMULARIO: ReadonlySet<string> = new Set([...DO_SERVIDOR_NO_RELATORIO, 'id', 'criadoEm', 'atualizadoEm'])

const daNoite = ({ id, localId, clienteId, data }: Evento) => ({ eventoId: id, localId, clienteId, data })

/**
 * The night's own ids and date are spread last and win over whatever the form carries.
 */
const paraGravar = (f: ConteudoDoRelatorio, evento: Evento) => ({
  ...Object.fromEntries(Object.entries(f).filter(([campo]) => !FORA_DO_FORMULARIO.has(campo))),
  ...daNoite(evento),
})

type Campos = Record<string, unknown>

/**
 * Só o que se escreveu, para se juntar ao que um colega tenha começado enquanto isso. Os mapas vão sempre, ainda que
 * vazios: a edição seguinte entra por dentro deles.
 */
const soOEscrito = (antes: Campos, agora: Campos): Campos =>
  Object.fromEntries(
    Object.entries(agora).flatMap(([campo, valor]) => {
      // For example, {a: 1, m: {x: 1}} changed to {a: 1, m: {x: 1, y: 2}} gives {m: {y: 2}}: a is
      // equal and drops out, and the map is compared from within.
      const era = antes[campo]
      if (ehMapa(valor)) return [[campo, soOEscrito(ehMapa(era) ? era : {}, valor)]]
      if (iguais(era, valor)) return []
      // A list that was empty and now has items is sent as additions, so it can join a colleague's
      // items. A list that already had items, or did not exist, goes whole.
      return [[campo, Array.isArray(valor) && Array.isArray(era) && !era.length ? unirNaLista(...valor) : valor]]
    }),
  )

/**
 * aoAbrir is the content the next save is compared with, and form is what the screen shows. When
 * both are the same object there is nothing left to send.
 */
interface Edicao {
  aoAbrir: ConteudoDoRelatorio
  form: ConteudoDoRelatorio
}

/**
 * O relatório de uma noite, que se grava sozinho: quem o preenche está de pé, no celular, e pode guardar o aparelho a
 * qualquer momento. Sem sinal, o que se escreveu e fotografou espera no aparelho.
 */
export function useRelatorioDaNoite(evento: Evento) {
  const { ator } = useAuth()
  const notify = useToast()
  const eventoId = evento.id
  const deste = onde('eventoId', '==', eventoId)
  const { data: guardado, loading, error } = useDoc('eventos_fechamentos', eventoId)
  const { data: todasAsFotos, ...dasFotos } = useCollection('eventos_fechamento_fotos', deste)
  const { data: ocorrencias, ...dasOcorrencias } = useCollection('eventos_ocorrencias', deste)
  const { data: registradas, ...dasPresencas } = useCollection('eventos_presencas', deste)
  const [edicao, setEdicao] = useState<Edicao | null>(null)
  // Same value as the state, but readable at once by timers, listeners and finished saves, which
  // would otherwise see the edit of an older render. Change both through trocar alone.
  const naTela = useRef(edicao)
  const emCurso = useRef(new Set<Promise<unknown>>())

  // While an edit exists it hides the stored document, so an incoming update does not replace text
  // being typed.
  const f = useMemo(() => edicao?.form ?? normalizarRelatorio(guardado, eventoId), [edicao, guardado, eventoId])
  const fotos = useMemo(
    () => todasAsFotos.filter(({ escondida }) => !escondida).sort((a, b) => a.em.localeCompare(b.em)),
    [todasAsFotos],
  )
  const presencas = useMemo(() => presencasNoRelatorio(evento, registradas), [evento, registradas])

  const trocar = useCallback((nova: Edicao | null) => {
    naTela.current = nova
    setEdicao(nova)
  }, [])
  const acompanhar = useCallback(<T>(gravacao: Promise<T>): Promise<T> => {
    const largar = () => emCurso.current.delete(gravacao)
    emCurso.current.add(gravacao)
    // Success and failure both remove the write from the set, so a failed one does not block later
    // waits.
    gravacao.then(largar, largar)
    return gravacao
  }, [])

  const gravarAgora = useCallback(() => {
    const { aoAbrir, form } = naTela.current ?? {}
    // Comparing references is enough, because mudar makes a new form object at each change.
    if (!aoAbrir || !form || aoAbrir === form) return
    // The base moves forward before the write starts. A second call then finds nothing to send,
    // and what is typed meanwhile is compared with the form already on its way.
    trocar({ aoAbrir: form, form })
    const antes = paraGravar(aoAbrir, evento)
    const agora = paraGravar(form, evento)
    // The stored report is read through the same normalising and filtering as antes and agora, so
    // the three have the same shape. On success the edit is dropped only if the form is still the
    // one sent; newer typing stays on screen for its own save.
    acompanhar(
      gravarEdicao('eventos_fechamentos', eventoId, antes, agora, {
        ler: (atual: RelatorioDaNoite) => paraGravar(normalizarRelatorio(atual, eventoId), evento),
        criar: { ...soOEscrito(antes, agora), ...daNoite(evento) },
      }),
    ).then(
      () => naTela.current?.form === form && trocar(null),
      erro => {
        trocar(null)
        notify(mensagemDeErro(erro, 'gravar o relatório'), 'error')
      },
    )
  }, [acompanhar, evento, eventoId, notify, trocar])

  // Time of the first change not yet sent, or 0 when there is none.
  const porGravarDesde = useRef(0)
  useEffect(() => {
    if (!edicao || edicao.form === edicao.aoAbrir) {
      porGravarDesde.current = 0
      return
    }
    porGravarDesde.current ||= Date.now()
    // With steady typing since 0 ms, a key at 1,500 ms leaves 500 ms, less than the usual 700, so
    // the save starts at 2,000 ms even if the typing goes on.
    const resta = porGravarDesde.current + MAXIMO_POR_GRAVAR_MS - Date.now()
    const relogio = setTimeout(gravarAgora, Math.min(PAUSA_MS, resta))
    return () => clearTimeout(relogio)
  }, [edicao, gravarAgora])
  // Renewed at each render so that the listener below, registered once, calls the current function
  // and not the first one.
  const ultima = useRef(gravarAgora)
  ultima.current = gravarAgora
  useEffect(() => {
    const aoSair = () => ultima.current()
    // Fires when the page is hidden and also when it returns; a call with nothing to send ends at
    // once. The cleanup saves too, for a screen closed before the timer.
    document.addEventListener('visibilitychange', aoSair)
    return () => {
      document.removeEventListener('visibilitychange', aoSair)
      aoSair()
    }
  }, [])

  const mudar = (mudanca: Partial<ConteudoDoRelatorio>) => {
    // Starts from the ref, so two changes made before a render add up. The first change takes the
    // shown report as both base and form.
    const atual = naTela.current ?? { aoAbrir: f, form: f }
    trocar({ ...atual, form: { ...atual.form, ...mudanca } })
  }

  /**
   * Antes de o servidor fechar ou entregar: ele confere o que está guardado lá, e uma foto ou ocorrência que suba depois
   * ficaria fora da versão.
   */
  async function esperarGravar(): Promise<void> {
    // Must come first: it puts the pending edit among the tracked writes before they are gathered
    // below.
    gravarAgora()
    // The order matters: without a server nothing is waited for, and the queue is emptied after
    // the tracked writes have finished in time.
    const chegou =
      temServidor() &&
      (await gravarComPendencia(Promise.all(emCurso.current), ESPERA_DO_SERVIDOR_MS)).sincronizado &&
      (await nuvemAtual().esvaziarFila(ESPERA_DO_SERVIDOR_MS))
    if (!chegou) throw new Error('O que você escreveu ainda não chegou ao servidor. Tente com sinal.')
  }

  async function guardarFoto(arquivo: File, secao: FotoDoRelatorio['secao'], refId: string | null = null) {
    const foto: Omit<FotoDoRelatorio, 'id'> = {
      eventoId,
      localId: evento.localId,
      clienteId: evento.clienteId,
      secao,
      refId,
      dataUrl: await comprimirFoto(arquivo),
      legenda: null,
      em: agoraEmISO(),
      porNome: ator?.nome ?? '',
    }
    // Tracked as well, so a closing waits for a photo whose write has started.
    await gravarComPendencia(acompanhar(addItem('eventos_fechamento_fotos', foto)), undefined, 'Foto do relatório')
  }

  async function removerFoto({ id }: FotoDoRelatorio) {
    // The cover must not go on pointing to a photo that is leaving the report.
    if (f.fotoCapaId === id) mudar({ fotoCapaId: undefined })
    // Once the report has been closed, the photo is kept and just hidden, and the list above
    // filters it out. Before that it is deleted.
    const gravacao = f.fechadoEm
      ? updateItem('eventos_fechamento_fotos', id, { escondida: true })
      : deleteItem('eventos_fechamento_fotos', id)
    await gravarComPendencia(acompanhar(gravacao))
  }

  // travado stays false while a closed report is being corrected. gravando is true from the first
  // key until the edit is dropped, so it includes the pause before the save and not just the
  // write.
  return {
    f,
    fotos,
    ocorrencias,
    presencas,
    conferencia: useMemo(
      () => conferirRelatorio({ f, presencas, ocorrencias, fotos }),
      [f, presencas, ocorrencias, fotos],
    ),
    travado: relatorioFechado(f) && f.status !== 'corrigindo',
    gravando: edicao !== null,
    carregando: loading || dasPresencas.loading,
    /** Sem as presenças ou as ocorrências, o papel sairia sem elas, e a casa o receberia assim. */
    erro: estadoDasLeituras({ carregando: loading, erro: error }, dasPresencas, dasOcorrencias, dasFotos).erro,
    /** Num sinal fraco as fotos demoram: preenche-se sem elas, e o papel espera. */
    faltaLer: dasFotos.loading || dasOcorrencias.loading,
    mudar,
    esperarGravar,
    guardarFoto,
    removerFoto,
  }
}

export type RelatorioNaTela = ReturnType<typeof useRelatorioDaNoite>
