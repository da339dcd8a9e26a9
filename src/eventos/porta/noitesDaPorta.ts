import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { semSaida } from '../encerrar/transicoes'
import { equipeNasVagas } from '../noite/contasDaNoite'
import { fimPrevistoDoEvento, horaDaApresentacao, instanteDaHora, janelaDoCheckin } from '../noite/horasDaNoite'
import type { Evento } from '../tipos'
import type { PresencaDeEvento } from '../tiposDaNoite'
import type { AcaoNaPorta } from './tentativas'

const HORA_MS = 3_600_000
/** Quem esqueceu de sair ainda acha a noite na porta até este tanto depois do fim. */
const HORAS_DEPOIS_DO_FIM = 12

export const estaEncerrado = ({ status, encerradoEm }: Pick<Evento, 'status' | 'encerradoEm'>): boolean =>
  status === 'Encerrado' || !!encerradoEm

const abriuAs = (evento: Evento): number =>
  instanteDaHora(evento.data, horaDaApresentacao(evento)) ?? instanteDaHora(evento.data, '00:00') ?? 0

/** Se a porta recebe a equipe desta noite nesta hora, tenha ela sido encerrada ou não. */
export function portaAtende(evento: Evento, agora: number, hoje: Dia): boolean {
  if (evento.data < somarDias(hoje, -1)) return false
  if (evento.data > hoje && !horaDaApresentacao(evento)) return false
  const fim = fimPrevistoDoEvento(evento)
  return janelaDoCheckin(evento, agora, hoje).aberta && (fim === null || agora < fim + HORAS_DEPOIS_DO_FIM * HORA_MS)
}

/** As noites que a porta atende agora, a mais nova primeiro. As encerradas só aparecem quando não há outra. */
export function noitesDaPorta(eventos: readonly Evento[], agora: number): Evento[] {
  const hoje = diaNoFuso(agora)
  const deAgora = eventos
    .filter(evento => evento.status !== 'Cancelado' && portaAtende(evento, agora, hoje))
    .sort((a, b) => abriuAs(b) - abriuAs(a))
  const abertas = deAgora.filter(evento => !estaEncerrado(evento))
  return abertas.length ? abertas : deAgora.slice(0, 1)
}

/** De quem emendou duas sem sair da primeira, a que acabou por último; a meio das duas, a que acaba antes. */
function ondeEstaDentro(noites: readonly Evento[], presencas: readonly PresencaDeEvento[], agora: number) {
  const fimDe = (evento: Evento) => fimPrevistoDoEvento(evento) ?? Infinity
  const dentro = noites
    .filter(({ id }) => presencas.some(presenca => presenca.eventoId === id && semSaida(presenca)))
    .sort((a, b) => fimDe(a) - fimDe(b))
  return dentro.findLast(evento => fimDe(evento) <= agora) ?? dentro[0]
}

/**
 * Quando uma festa emenda na outra, cada um entra naquela em que está escalado e sai daquela em que está: a primeira é a que a
 * tela mostra, e fica com quem não é de nenhuma. Na que já acabou ninguém entra: quem lhe faltou pode vir substituir alguém nesta.
 */
export function noiteDaPessoa(
  noites: readonly Evento[],
  presencas: readonly PresencaDeEvento[],
  acao: AcaoNaPorta,
  prestadorId: string,
  agora: number,
): Evento {
  const daPessoa = presencas.filter(p => p.prestadorId === prestadorId)
  if (acao === 'saida') return ondeEstaDentro(noites, daPessoa, agora) ?? noites[0]!
  const ehDela = (evento: Evento) => {
    const presenca = daPessoa.find(({ eventoId }) => eventoId === evento.id)
    const naEquipe = equipeNasVagas(evento).some(e => e.prestadorId === prestadorId)
    if (evento === noites[0]) return naEquipe || !!presenca
    return naEquipe && !presenca && agora < (fimPrevistoDoEvento(evento) ?? Infinity)
  }
  return noites.find(ehDela) ?? noites[0]!
}

/** Quando o check-out se libera: uma hora da noite, que pode cair no dia seguinte. Nulo: a qualquer hora. */
export function quandoLiberaASaida(
  evento: Pick<Evento, 'data' | 'horaChegada' | 'horaInicio' | 'horaLiberaSaida'>,
): number | null {
  const { data, horaLiberaSaida } = evento
  if (!horaLiberaSaida) return null
  const apresentacao = horaDaApresentacao(evento)
  return instanteDaHora(apresentacao && horaLiberaSaida <= apresentacao ? somarDias(data, 1) : data, horaLiberaSaida)
}
