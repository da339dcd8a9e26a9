/*
 * Holds the actions that change one person's day: save its times, remove a punch, launch or clear
 * a situation, and mark it as an external record. The first three go through one gate that asks
 * about a closed month before writing; the last refuses a closed month instead. Each resolves to
 * whether the action went through, and refusals and failures end up in the one shared `erro`. The
 * punches in view are passed along with every correction, because the id of a typed punch depends
 * on them.
 */
import { useState } from 'react'
import { useParametrosDP } from '@/cadastro/parametros'
import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { ROTULOS_DAS_SITUACOES } from '@/data/calendario/situacaoDoDia'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { batidaSeCorrige, situacaoLancadaSemTrabalho } from '@/escalas/batidas/tiposDeBatida'
import type { JornadaComHistorico } from '@/escalas/jornada/jornadaPorData'
import { confirmarSeMesFechado, primeiraCompetenciaFechada } from '@/escalas/mesFechado/confirmarSeMesFechado'
import { textoDaConferenciaQueFalhou } from '@/escalas/mesFechado/mesFechado'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro, motivoDoErro } from '@/sessao/erros/frases'
import type { HorariosDoDia } from '../frequencia/batidasDoHorario'
import type { Batida, SituacaoLancada } from '../tipos'
import { batidasDoDia, correcoesDoDia, recusaDaDobra, tirar } from './correcaoDoDia'
import { gravarAjusteDoDia, removerAjusteDoDia } from './gravarAjusteDoDia'
import { gravarCorrecoes } from './gravarCorrecoes'

export interface DiaEmCorrecao {
  pessoa: Funcionario
  dia: Dia
  /** As do mês, com a margem dos turnos que viram a noite. */
  batidas: readonly Batida[]
  escala: JornadaComHistorico
}

/**
 * What is said depends on the kind of launch: clearing, a situation without work, or presence with
 * or without times.
 */
function avisoDoLancamento(situacao: SituacaoLancada | null, { entrada, saida }: HorariosDoDia): string {
  if (!situacao) return 'Lançamento removido (volta ao automático).'
  if (situacaoLancadaSemTrabalho(situacao))
    return `${ROTULOS_DAS_SITUACOES[situacao]} lançado — o dia não conta horas. As batidas ficam no espelho, como manda a lei.`
  return entrada || saida
    ? 'Frequência lançada!'
    : 'Presença lançada: o dia conta a jornada da escala, sem horário inventado.'
}

/** Cada gesto responde se gravou; o porquê de não ter gravado fica em `erro`. */
export function useCorrecaoDoDia({ pessoa, dia, batidas, escala }: DiaEmCorrecao) {
  const { ator } = useAuth()
  const { config } = useParametrosDP()
  const [erro, setErro] = useState('')
  // Two writers, because their failure phrases differ; both report to the same `erro`.
  const doDia = useGravacao({ frase: falha => `Erro ao lançar. ${mensagemDeErro(falha)}`, mostrarErro: setErro })
  const externo = useGravacao({ frase: falha => `Erro ao lançar (${motivoDoErro(falha)}).`, mostrarErro: setErro })
  const autor = { uid: ator?.uid ?? '', nome: ator?.nome ?? '' }

  // Returning `false` lets a caller show the reason and answer "not saved" in one expression.
  const recusar = (motivo: string) => {
    setErro(motivo)
    return false
  }

  /** `gravar` devolve a frase do que fez. */
  const seOMesDeixar = (gravar: () => Promise<string>): Promise<boolean> =>
    doDia.gravar(async () => {
      // If the check itself fails, the month is not taken as open: the reason is shown and nothing
      // is written.
      const segue = await confirmarSeMesFechado([dia], pessoa, pedirConfirmacao).catch(falha =>
        recusar(textoDaConferenciaQueFalhou(falha)),
      )
      // `null` means that nothing was written, so there is no success phrase to show.
      return segue ? gravar() : null
    })

  async function salvarHorariosDoDia(horarios: HorariosDoDia): Promise<boolean> {
    // Either step may answer with a sentence, which is a refusal. The first looks at the punches
    // as they are; only if it has no objection are the corrections worked out.
    const correcoes =
      recusaDaDobra(batidasDoDia(batidas, dia, escala)) ?? correcoesDoDia(batidas, dia, horarios, escala)
    if (typeof correcoes === 'string') return recusar(correcoes)
    // With nothing to change the answer is `true` at once, without asking about the closed month
    // or writing.
    return (
      !correcoes.length ||
      seOMesDeixar(() =>
        gravarCorrecoes(pessoa, correcoes, autor.nome, { dia, batidas }).then(() => 'Horários salvos.'),
      )
    )
  }

  const tirarBatida = (batida: Batida): Promise<boolean> =>
    seOMesDeixar(async () => {
      await gravarCorrecoes(pessoa, [tirar(batida)], autor.nome, { dia, batidas })
      // The punch may have been deleted or only marked, and the phrase has to tell which.
      return batidaSeCorrige(batida)
        ? 'Batida apagada.'
        : 'Batida desconsiderada: não entra nas contas, e continua na lista.'
    })

  const lancarFrequenciaDoDia = (situacao: SituacaoLancada | null, batidos: HorariosDoDia): Promise<boolean> =>
    seOMesDeixar(async () => {
      // Only a launch can bring extra text, such as the advice about a longer `atestado`; clearing
      // brings none, and the filter below drops the gap.
      const aMais = situacao
        ? await gravarAjusteDoDia(pessoa.id, dia, situacao, '', autor)
        : await removerAjusteDoDia(pessoa.id, dia)
      return [avisoDoLancamento(situacao, batidos), aMais].filter(Boolean).join(' ')
    })

  /** Aqui o mês fechado não pergunta: recusa. */
  async function marcarRegistroExterno(lancada: SituacaoLancada | undefined): Promise<boolean> {
    // A manual launch has to be cleared first; this action does not overwrite it.
    if (lancada)
      return recusar(
        `Este dia tem um lançamento manual (${ROTULOS_DAS_SITUACOES[lancada]}). Toque em "Automático (limpar)" e marque de novo para virar registro externo.`,
      )
    return externo.gravar(async () => {
      // Loaded only when the action is used.
      const { marcarDiaExterno } = await import('../lotes/presenca/marcarDiaExterno')
      // The second callback handles only a failed check of the month. An error from the marking
      // itself goes on to `externo`, which words it. `recusa` is therefore either a reason or
      // empty.
      const recusa = await primeiraCompetenciaFechada([dia.slice(0, 7)], [pessoa]).then(
        fechada => marcarDiaExterno(pessoa, dia, config, !!fechada),
        textoDaConferenciaQueFalhou,
      )
      if (!recusa) return 'Dia marcado como registro externo (sem horário).'
      setErro(recusa)
      return null
    })
  }

  // The two writers count as one for the screen: while either is busy, `gravando` is true.
  return {
    gravando: doDia.gravando || externo.gravando,
    erro,
    salvarHorariosDoDia,
    tirarBatida,
    lancarFrequenciaDoDia,
    marcarRegistroExterno,
  }
}
