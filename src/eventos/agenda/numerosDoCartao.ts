/*
 * Turns the figures already calculated for a night into the short texts, colours and percentages
 * its card shows. Missing knowledge is shown as a dash rather than as zero, because zero would
 * read as a fact. Money enters only when the context allows values, and the costs themselves are
 * calculated elsewhere.
 */
import type { Dia } from '@/data/calendario/dias'
import { duracaoEmHoras } from '@/data/calendario/textos'
import { formatarDinheiroDoEvento, type NumerosDoEvento } from '../noite/contasDaNoite'
import { respostasDaEquipe } from '../noite/equipe'
import { horaDaApresentacao } from '../noite/horasDaNoite'
import type { Evento } from '../tipos'
import { chamadaPassou } from './alertas'

export interface NumeroDoCartao {
  valor: string
  rotulo: string
  cor?: 'verde' | 'ambar' | 'vermelho' | 'indigo'
}

interface Contexto {
  hoje: Dia
  agora: number
  veValores: boolean
  /** Falso enquanto não se sabe quem veio: zero presentes acusaria a equipe inteira. */
  lido: boolean
}

/**
 * With vacancies, the target is the number of vacancies: 3 of 5 is amber, 5 or 6 of 5 is green, 0
 * has no colour. Without them, it is the number of people called: a partial answer is indigo, and
 * an empty team gives "0/—".
 */
function confirmacoes(evento: Evento): NumeroDoCartao {
  const { confirmados, vagas, total } = respostasDaEquipe(evento)
  if (vagas) {
    const cor = confirmados >= vagas ? 'verde' : confirmados ? 'ambar' : undefined
    return { valor: `${confirmados}/${vagas}`, rotulo: 'confirmados p/ as vagas', cor }
  }
  const cor = total && confirmados === total ? 'verde' : confirmados ? 'indigo' : undefined
  return { valor: `${confirmados}/${total || '—'}`, rotulo: 'confirmados', cor }
}

/**
 * Until the roll call has passed, nobody counts as absent, so the tile gives the time of the call
 * instead of a number. Afterwards zero is good news and turns green.
 */
function faltas(evento: Evento, { faltantes }: NumerosDoEvento, { hoje, agora }: Contexto): NumeroDoCartao {
  if (chamadaPassou(evento, hoje, agora))
    return { valor: String(faltantes.length), rotulo: 'não apareceram', cor: faltantes.length ? 'vermelho' : 'verde' }
  const hora = horaDaApresentacao(evento)
  return { valor: '—', rotulo: hora ? `chamada às ${hora}` : 'chamada em aberto' }
}

function dinheiro(numeros: NumerosDoEvento): NumeroDoCartao[] {
  const { custo, custoRefeicao, custoComissao, margem, custoForaDaVaga, semDiaria, semTarifa } = numeros
  const desatualizado = custoForaDaVaga.length > 0
  const incompleto = semDiaria.length > 0 || semTarifa.length > 0
  // An outdated cost takes precedence over an incomplete one, and either hides the green or red of
  // the profit, since the margin is not reliable yet. A margin of exactly zero counts as green.
  const lucro: Omit<NumeroDoCartao, 'valor'> = desatualizado
    ? { rotulo: 'lucro — CUSTO DESATUALIZADO', cor: 'ambar' }
    : incompleto
      ? { rotulo: 'lucro — CUSTO INCOMPLETO', cor: 'ambar' }
      : { rotulo: 'lucro do evento', cor: margem >= 0 ? 'verde' : 'vermelho' }
  return [
    {
      valor: formatarDinheiroDoEvento(custo),
      rotulo: custoRefeicao || custoComissao ? 'custo da equipe (c/ extras)' : 'custo da equipe',
    },
    { valor: formatarDinheiroDoEvento(margem), ...lucro },
  ]
}

/** A noite em números, na ordem em que se leem. */
export function numerosDoCartao(evento: Evento, numeros: NumerosDoEvento, contexto: Contexto): NumeroDoCartao[] {
  const dePresencas: NumeroDoCartao[] = [
    { valor: String(numeros.ps.length), rotulo: 'presentes' },
    { valor: String(numeros.dentro), rotulo: 'no local agora', cor: numeros.dentro ? 'verde' : undefined },
    faltas(evento, numeros, contexto),
    ...(contexto.veValores ? dinheiro(numeros) : []),
  ]
  // While presences are unread, the same tiles stay in place with a dash and no colour.
  // Confirmations are always shown because they come from the event itself.
  return [
    confirmacoes(evento),
    ...(contexto.lido ? dePresencas : dePresencas.map(({ rotulo }) => ({ valor: '—', rotulo }))),
  ]
}

export interface BarraDoCartao {
  rotulo: string
  texto: string
  pct: number
}

export function barrasDoCartao({
  ps,
  dentro,
  concluidos,
  esperados,
  pctPresenca,
  pctSaida,
}: NumerosDoEvento): BarraDoCartao[] {
  // With 10 present, 2 still inside and 5 clocked exits, 8 are resolved and 3 of those were
  // justified. When nobody was expected, the entry bar uses those present as the total and shows
  // 100%; with nobody present, the exit bar is left out.
  const resolvidas = ps.length - dentro
  const justificadas = resolvidas - concluidos
  return [
    {
      rotulo: 'Chamada (entradas)',
      texto: `${ps.length}/${esperados || ps.length} · ${Math.round(esperados ? pctPresenca : 100)}%`,
      pct: esperados ? pctPresenca : 100,
    },
    ...(ps.length
      ? [
          {
            rotulo: 'Saídas resolvidas',
            texto: `${resolvidas}/${ps.length} · ${Math.round(pctSaida)}%${justificadas > 0 ? ` (${concluidos} batidas + ${justificadas} justificadas)` : ''}`,
            pct: pctSaida,
          },
        ]
      : []),
  ]
}

/** Entre a entrada e a saída; vazio para quem ainda está lá. */
export function tempoTrabalhado(entradaEm: string, saidaEm: string | null | undefined): string {
  // NaN fails the comparison, so a missing exit, an unreadable date and an exit not later than the
  // entry all give an empty text. Eight hours become 480 minutes.
  const ms = saidaEm ? Date.parse(saidaEm) - Date.parse(entradaEm) : Number.NaN
  return ms > 0 ? duracaoEmHoras(ms / 60_000) : ''
}
