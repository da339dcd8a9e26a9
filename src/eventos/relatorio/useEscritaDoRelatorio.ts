/*
 * Keeps what is being typed in the report on screen and saves it after a pause, when page
 * visibility changes, or on unmount. An edit holds the form and the base it is compared with; each
 * save sends the difference and moves the base forward. Without an edit, the screen shows the
 * stored report.
 */
import { unirNaLista } from '@nuvem/cliente/banco'
import { iguais } from '@nuvem/comum/consulta'
import { ehMapa } from '@nuvem/comum/valores'
import { useCallback, useEffect, useMemo, useRef, useState } from 'react'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { useToast } from '@/data/ui/avisos/toasts'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { Evento } from '../tipos'
import type { ConteudoDoRelatorio, RelatorioDaNoite } from '../tiposDaNoite'
import { DO_SERVIDOR_NO_RELATORIO } from './regrasDeGravacao'
import { normalizarRelatorio } from './relatorio'

/** Depois da última tecla. */
const PAUSA_MS = 700
/** Quem escreve sem parar não fica com tudo por gravar. */
const MAXIMO_POR_GRAVAR_MS = 2_000

const FORA_DO_FORMULARIO: ReadonlySet<string> = new Set([...DO_SERVIDOR_NO_RELATORIO, 'id', 'criadoEm', 'atualizadoEm'])

const daNoite = ({ id, localId, clienteId, data }: Evento) => ({ eventoId: id, localId, clienteId, data })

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
      // With { a: 1, m: { x: 1 } } before and { a: 1, m: { x: 2 } } now, the result is { m: { x: 2
      // } }.
      const era = antes[campo]
      if (ehMapa(valor)) return [[campo, soOEscrito(ehMapa(era) ? era : {}, valor)]]
      if (iguais(era, valor)) return []
      // A list that was empty and gained items is sent as a union, so items a colleague added
      // meanwhile are kept; in other cases the whole value goes.
      return [[campo, Array.isArray(valor) && Array.isArray(era) && !era.length ? unirNaLista(...valor) : valor]]
    }),
  )

/**
 * The same object in both fields means there is nothing left to save.
 */
interface Edicao {
  aoAbrir: ConteudoDoRelatorio
  form: ConteudoDoRelatorio
}

/** O que se escreve no relatório, que se grava sozinho numa pausa, ou ao guardar o aparelho. */
export function useEscritaDoRelatorio(evento: Evento, guardado: RelatorioDaNoite | null) {
  const notify = useToast()
  const eventoId = evento.id
  const [edicao, setEdicao] = useState<Edicao | null>(null)
  // Mirrors the state synchronously, so two changes made before a render build on each other.
  const naTela = useRef(edicao)
  const emCurso = useRef(new Set<Promise<unknown>>())
  const f = useMemo(() => edicao?.form ?? normalizarRelatorio(guardado, eventoId), [edicao, guardado, eventoId])

  const trocar = useCallback((nova: Edicao | null) => {
    naTela.current = nova
    setEdicao(nova)
  }, [])
  const acompanhar = useCallback(<T>(gravacao: Promise<T>): Promise<T> => {
    const largar = () => emCurso.current.delete(gravacao)
    emCurso.current.add(gravacao)
    gravacao.then(largar, largar)
    return gravacao
  }, [])

  const gravarAgora = useCallback(() => {
    const { aoAbrir, form } = naTela.current ?? {}
    if (!aoAbrir || !form || aoAbrir === form) return
    // The base moves before the write ends, so what is typed meanwhile is compared with the form
    // already sent. On success the edit closes only if the form is still that one.
    trocar({ aoAbrir: form, form })
    const antes = paraGravar(aoAbrir, evento)
    const agora = paraGravar(form, evento)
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

  const porGravarDesde = useRef(0)
  useEffect(() => {
    if (!edicao || edicao.form === edicao.aoAbrir) {
      porGravarDesde.current = 0
      return
    }
    // Set by the first unsaved change and kept by the following ones. If typing continues 1500 ms
    // later, resta is 500, so the timer waits 500 ms instead of 700.
    porGravarDesde.current ||= Date.now()
    const resta = porGravarDesde.current + MAXIMO_POR_GRAVAR_MS - Date.now()
    const relogio = setTimeout(gravarAgora, Math.min(PAUSA_MS, resta))
    return () => clearTimeout(relogio)
  }, [edicao, gravarAgora])
  // The listener below is registered once; through this ref it calls the latest gravarAgora, not
  // the one from the first render.
  const ultima = useRef(gravarAgora)
  ultima.current = gravarAgora
  useEffect(() => {
    const aoSair = () => ultima.current()
    document.addEventListener('visibilitychange', aoSair)
    return () => {
      document.removeEventListener('visibilitychange', aoSair)
      aoSair()
    }
  }, [])

  const mudar = (mudanca: Partial<ConteudoDoRelatorio>) => {
    const atual = naTela.current ?? { aoAbrir: f, form: f }
    trocar({ ...atual, form: { ...atual.form, ...mudanca } })
  }

  return {
    f,
    gravando: edicao !== null,
    mudar,
    gravarAgora,
    /** Conta também esta gravação entre as que ainda não chegaram. */
    acompanhar,
    // Returns the live set, which shrinks as writes settle, whether they succeed or fail.
    emCurso: () => emCurso.current,
  }
}
