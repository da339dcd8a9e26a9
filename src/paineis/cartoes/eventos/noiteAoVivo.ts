/*
 * Builds the list of houses working right now from the events and attendance of a period, and
 * passes along the totals for the whole night. The live summary decides which events are in
 * operation; each of those then gets its own head count, places and coverage.
 */
import type { Dia } from '@/data/calendario/dias'
import { somaDe } from '@/data/empresa/somaDe'
import { compararTexto } from '@/data/texto/basico'
import { resumoAoVivoDaNoite } from '@/eventos/aovivo/eventoAoVivo'
import { numerosDoEvento, type PresencasPorEvento } from '@/eventos/noite/contasDaNoite'
import { eventoCobertura } from '@/eventos/noite/equipe'
import type { Evento } from '@/eventos/tipos'

/** As casas em operação, com quem ainda falta chegar em cima. */
export function noiteAoVivo(eventos: readonly Evento[], presencas: PresencasPorEvento, agora: number, hoje: Dia) {
  const { emOperacao, dentroAgora, checkoutsHoje } = resumoAoVivoDaNoite(eventos, presencas, agora, hoje)
  // Sorted by how many are still missing: 5 expected with 2 arrived (3) comes before 4 expected
  // with 3 arrived (1), and ties go by name.
  const casas = emOperacao
    .map(evento => {
      // Arrivals are taken from who is missing, not from attendance records, so someone off the
      // roster does not raise them.
      const { esperados, faltantes, dentro } = numerosDoEvento(evento, presencas)
      return {
        id: evento.id,
        nome: evento.localNome || evento.nome || 'Casa sem nome',
        titulo: evento.nome === evento.localNome || !evento.localNome ? '' : evento.nome,
        esperados,
        chegaram: esperados - faltantes.length,
        dentro,
        vagas: somaDe(evento.vagas ?? [], ({ quantidade }) => quantidade || 0),
        cobertura: eventoCobertura(evento, agora),
      }
    })
    .sort((a, b) => b.esperados - b.chegaram - (a.esperados - a.chegaram) || compararTexto(a.nome, b.nome))
  return { casas, dentroAgora, checkoutsHoje }
}
