/*
 * Works out what changed for people after a closed payroll was paid, and recomputes it whenever
 * the data it reads changes. Settlements, notes, the year's entries and terminations are read
 * first; once they are in, they form one memoised input for an asynchronous calculation. The
 * answer is stored with the input it came from, which is how the hook tells a current list from an
 * old one. The previous answer stays visible while the next is being computed.
 */
import { onde } from '@nuvem/cliente/banco'
import { useEffect, useMemo, useState } from 'react'
import { proximaCompetencia } from '@/data/calendario/dias'
import { juntarLeituras } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import type { ContextoDaFolha } from '../calculo/contexto'
import type { PessoaDaPrevia } from '../calculo/pessoaDaPrevia'
import { filtrosDosTermosQueALevam } from '../calculo/registrosDaFolha'
import { compararFechadaComAgora } from '../fechamento/compararComAgora'
import type { FolhaFechada } from '../folhaFechada'
import { acertosPorPessoa, devolvidoNoutroMes } from './acertos'
import { type MesPago, type MudancasDepoisDoPagamento, mudancasDepoisDoPagamento } from './mudancasDepoisDoPagamento'
import { useAcertos } from './useAcertos'

/**
 * Holds the very object given to the calculation, not a copy: emDia compares it by identity with
 * the current input.
 */
type Conta = { mes: MesPago; mudancas?: MudancasDepoisDoPagamento; erro?: unknown }

export function useMudancasDepoisDoPagamento(
  contexto: ContextoDaFolha,
  fechada: FolhaFechada,
  pessoas: readonly PessoaDaPrevia[],
) {
  const { competencia } = fechada
  const { acertos, erro } = useAcertos([competencia])
  const recados = useColecaoConferida('recados_do_mes_fechado', onde('competencia', '==', competencia))
  // For 2026-03 the range is 2026-01 to 2026-12. Months are zero-padded, so comparing them as text
  // follows the calendar.
  const [de, ate] = ['01', '12'].map(mes => `${competencia.slice(0, 4)}-${mes}`)
  const doAno = useColecaoConferida('lancamentos_previa', onde('referencia', '>=', de), onde('referencia', '<=', ate))
  const ateAoMesQueVem = proximaCompetencia(contexto.hoje.slice(0, 7))
  const rescisoes = useColecaoConferida(
    'rescisoes',
    ...filtrosDosTermosQueALevam(competencia, ateAoMesQueVem).map(filtro => onde(...filtro)),
  )
  const leituras = juntarLeituras(recados, doAno, rescisoes)
  const mes = useMemo((): MesPago | null => {
    // A partial input would show differences that the late data then undoes, so nothing is
    // computed until the reads end well.
    if (!acertos || leituras.carregando || leituras.erro) return null
    const deHoje = pessoas.map(({ func, r }) => ({ funcionarioId: func.id, r }))
    return {
      contexto,
      fechada,
      acertos: acertosPorPessoa(acertos, fechada.competencia, rescisoes.data),
      devolvidos: devolvidoNoutroMes(doAno.data, competencia),
      recados: recados.data,
      rescisoes: rescisoes.data,
      pendentes: new Set(compararFechadaComAgora(fechada, deHoje).map(({ funcionarioId }) => funcionarioId)),
    }
  }, [
    contexto,
    fechada,
    competencia,
    pessoas,
    acertos,
    recados.data,
    doAno.data,
    rescisoes.data,
    leituras.carregando,
    leituras.erro,
  ])

  const [conta, setConta] = useState<Conta | null>(null)
  useEffect(() => {
    if (!mes) return
    const parar = new AbortController()
    // An answer whose input has since been replaced is dropped; otherwise a slow older calculation
    // could overwrite a newer one.
    const guardar = (fim: Omit<Conta, 'mes'>) => !parar.signal.aborted && setConta({ mes, ...fim })
    // A failure is stored like an answer: mudancas becomes undefined, erro is set, and emDia still
    // turns true for that input.
    mudancasDepoisDoPagamento(mes, { sinal: parar.signal }).then(
      mudancas => guardar({ mudancas }),
      erro => guardar({ erro }),
    )
    return () => parar.abort()
  }, [mes])

  return {
    mudancas: conta?.mudancas,
    acertos: conta?.mes.acertos,
    complementares: acertos?.complementares.filter(({ fechamentoId }) => fechamentoId === fechada.id) ?? [],
    /** Falso enquanto a lista à vista ainda é a de antes da última mudança. */
    emDia: !!mes && conta?.mes === mes,
    erro: erro ?? leituras.erro ?? conta?.erro,
  }
}
