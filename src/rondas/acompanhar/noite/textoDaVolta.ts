/*
 * Keeps the words and colours of each status and composes the tooltip of a volta. The strip and
 * the pills both draw on it, so a status reads the same in both places.
 */
import type { SituacaoDaJustificativa, StatusDaVolta, VoltaDoDia } from '../../programar/rondaProgramacao'

/**
 * The `Record` over `StatusDaVolta` makes a new status fail to compile until it has its entry
 * here.
 */
export const ESTILO_DO_STATUS: Readonly<Record<StatusDaVolta, { rotulo: string; texto: string; naFita: string }>> = {
  concluida: { rotulo: 'cumprida', texto: 'text-slate-700', naFita: 'bg-emerald-500' },
  incompleta: { rotulo: 'incompleta', texto: 'text-amber-800', naFita: 'bg-amber-500' },
  perdida: { rotulo: 'não realizada', texto: 'text-red-700', naFita: 'border border-red-500 bg-white' },
  em_andamento: { rotulo: 'em andamento', texto: 'text-slate-700', naFita: 'bg-indigo-500' },
  aguardando: { rotulo: 'na hora', texto: 'text-indigo-700', naFita: 'border border-indigo-500 bg-white' },
  futura: { rotulo: 'a fazer', texto: 'text-slate-500', naFita: 'bg-slate-300' },
}

/**
 * Missing numbers count as 0, and a total of 0 gives an empty text that callers can drop.
 */
export const pontosDaVolta = ({ pontosFeitos = 0, pontosTotal = 0 }: VoltaDoDia): string =>
  pontosTotal > 0 ? `${pontosFeitos}/${pontosTotal} pontos` : ''

/** Tudo o que se sabe de uma volta, para a dica de quem passa por cima dela. */
export function textoDaVolta(volta: VoltaDoDia, situacao: SituacaoDaJustificativa): string {
  const { motivo, detalhe, porNome } = situacao
  const pontos = pontosDaVolta(volta)
  // Each part brings its own separator, so absent ones vanish without a trace: "08:00 — incompleta
  // · 3/6 pontos".
  return [
    `${volta.hora} — ${ESTILO_DO_STATUS[volta.status].rotulo}`,
    pontos && ` · ${pontos}`,
    volta.atrasada && ' · iniciada atrasada',
    situacao.justificada && `\n\nMotivo: ${motivo}${detalhe && ` — ${detalhe}`}${porNome && `\n(por ${porNome})`}`,
    situacao.semJustificativa && '\n\nSem justificativa registrada.',
    situacao.aApurar && '\n\nSaiu por emergência — a central precisa apurar.',
  ]
    .filter(Boolean)
    .join('')
}
