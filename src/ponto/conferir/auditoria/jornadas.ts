/*
 * Turns a list of punches into work shifts, and each shift into the status, colour and bar
 * segments that describe it. Shift options come from the person's registration and allocation;
 * they decide how punches are grouped and how each group is summarised. The summary is later read
 * against the current time to tell a running shift from an unfinished one. The ceiling used for
 * grouping stays on the shift, so that this later reading can use the same limit.
 */
import type { Periodo } from '@/data/calendario/dias'
import type { Tom } from '@/data/ui/avisos/Selo'
import type { TrechoDoDia } from '@/data/ui/graficos/lugarNoDia'
import { porPessoa } from '@/escalas/batidas/registrosDoPonto'
import {
  agruparTurnos,
  instanteDaBatida,
  type OpcoesDoResumo,
  opcoesDoResumo,
  type ResumoDoDia,
  resumirTurno,
  type TurnoDeBatidas,
  turnoEmCurso,
} from '@/escalas/batidas/turnosDeBatidas'
import { tetoDoTurno } from '../../frequencia/apurarMes'
import type { Ponto } from '../../tipos'
import { trechoTrabalhado } from '../barraDoDia'
import type { Cadastros } from './marcacoes'

export interface Jornada extends TurnoDeBatidas<Ponto> {
  resumo: ResumoDoDia
  tetoTurnoMin?: number
}

export function opcoesDaPessoa(id: string, { pessoas, lotacoes }: Cadastros, { de, ate }: Periodo): OpcoesDoResumo {
  // The ceiling is worked out per month ('2026-03-10' is looked up as '2026-03'), so a period from
  // March into April yields two values and the larger one applies to the whole list.
  const tetos = [de, ate].map(dia => tetoDoTurno(lotacoes.get(id) ?? {}, dia.slice(0, 7)))
  return opcoesDoResumo(pessoas.get(id) ?? {}, Math.max(...tetos))
}

/** As começadas no período, da mais nova para trás. As batidas vêm com a margem, ou a última noite ficaria sem saída. */
export const jornadasDoPeriodo = (pontos: readonly Ponto[], cadastros: Cadastros, periodo: Periodo): Jornada[] =>
  [...porPessoa(pontos)]
    .flatMap(([id, dela]) => {
      const opcoes = opcoesDaPessoa(id, cadastros, periodo)
      // Grouping comes before the date filter: a punch from the margin days must still be there to
      // close a night shift, and only then are shifts that began outside the period dropped.
      return agruparTurnos(dela, opcoes.tetoTurnoMin)
        .filter(({ dia }) => dia >= periodo.de && dia <= periodo.ate)
        .map(turno => ({ ...turno, resumo: resumirTurno(turno, opcoes), tetoTurnoMin: opcoes.tetoTurnoMin }))
    })
    .sort((a, b) => instanteDaBatida(b.marks[0]!) - instanteDaBatida(a.marks[0]!))

function trechosDaJornada({ entrada, saidaAlmoco, retornoAlmoco, saida }: ResumoDoDia, emCurso: boolean, tom: Tom) {
  if (!entrada) return []
  if (saidaAlmoco && retornoAlmoco) {
    // With 07:00, 12:00 and 13:00 punched and no exit, a running shift gets 07:00 to 12:00 plus an
    // open piece from 13:00; one no longer running keeps the morning alone.
    const tarde = saida || emCurso ? [trechoTrabalhado(retornoAlmoco, saida, tom)] : []
    return [trechoTrabalhado(entrada, saidaAlmoco, tom), ...tarde]
  }
  // Without a full break there is a single piece. A running shift with 07:00 and 12:00 stops at
  // 12:00, since the person is out; once 19:00 is punched, the piece runs from 07:00 to 19:00.
  return saida || emCurso ? [trechoTrabalhado(entrada, saida ?? saidaAlmoco, tom)] : []
}

function estadoDaJornada({ batidaFaltando, intervaloIncompleto }: ResumoDoDia, emCurso: boolean): [Tom, string] {
  // Tested first, so that an exit still to come is not announced as missing.
  if (emCurso) return ['info', 'Em curso']
  if (batidaFaltando) return ['atencao', batidaFaltando === 'saida' ? 'Sem saída' : 'Sem entrada']
  return intervaloIncompleto ? ['atencao', 'Intervalo incompleto'] : ['ok', 'Completa']
}

export function situacaoDaJornada(
  resumo: ResumoDoDia,
  agora: number,
  tetoTurnoMin?: number,
): { emCurso: boolean; tom: Tom; texto: string; trechos: TrechoDoDia[] } {
  const emCurso = !!resumo.entrada && !resumo.saida && turnoEmCurso(resumo.entrada, agora, tetoTurnoMin)
  const [tom, texto] = estadoDaJornada(resumo, emCurso)
  return { emCurso, tom, texto, trechos: trechosDaJornada(resumo, emCurso, tom) }
}
