/*
 * Generates sample attendance records for the demonstration, from the events, providers and agreed
 * values already in the collection. Each person on an event's roster yields one record or none,
 * with times, face score and payment state drawn from a generator seeded by the record's id.
 */
import { somarDias } from '@/data/calendario/dias'
import { paraISO } from '@/data/calendario/fuso'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { criarSorteio } from '@/data/demonstracao/sorteio'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { instanteDaHora } from '@/eventos/noite/horasDaNoite'
import type { Escalado, Evento, Prestador, ValoresDoEvento } from '@/eventos/tipos'
import { idDaPresenca, type PresencaDeEvento } from './tipos'

const MS_POR_MINUTO = 60_000

/** As noites mais velhas que isto já foram pagas. */
const DIAS_ATE_O_PAGAMENTO = 12

function presencaDeExemplo(
  evento: Evento,
  escalado: Escalado,
  pessoa: Prestador | undefined,
  diariaCentavos: number,
  hoje: string,
): PresencaDeEvento | null {
  const id = idDaPresenca(evento.id, escalado.prestadorId)
  // The draws come from one sequence, so adding or reordering a call changes the values that
  // follow it.
  const sorteio = criarSorteio(id)
  // Um em vinte não veio.
  if (escalado.confirmacao !== 'confirmado' || sorteio.chance(0.05)) return null
  // Arrival falls from about 19:40 to 20:35: 20:00 with 20 minutes less up to 35 more.
  const entrada = instanteDaHora(evento.data, '20:00')! + sorteio.inteiro(-20, 35) * MS_POR_MINUTO
  // The night ends on the next calendar day, hence somarDias; leaving falls from 04:30 to about
  // 05:40.
  const saida = instanteDaHora(somarDias(evento.data, 1), '04:30')! + sorteio.inteiro(0, 70) * MS_POR_MINUTO
  // Tonight's records stay without an exit. Past nights not yet Encerrado lose it about three
  // times in ten, and closed ones keep it.
  const esqueceuDeSair = evento.data >= hoje || (evento.status !== 'Encerrado' && sorteio.chance(0.3))
  return {
    id,
    eventoId: evento.id,
    localId: evento.localId,
    localNome: evento.localNome,
    data: evento.data,
    clienteId: evento.clienteId,
    prestadorId: escalado.prestadorId,
    prestadorNome: escalado.nome,
    cpf: pessoa?.cpf ?? '',
    funcao: escalado.funcao,
    diariaCentavos,
    diariaOrigem: 'vaga',
    entradaEm: paraISO(entrada),
    saidaEm: esqueceuDeSair ? null : paraISO(saida),
    entradaGeo: null,
    confiancaFacial: sorteio.inteiro(55, 78) / 100,
    foraDaEscala: false,
    pagamento: evento.data < somarDias(hoje, -DIAS_ATE_O_PAGAMENTO) ? 'pago' : 'pendente',
  }
}

export const parte: ParteDaDemonstracao = {
  depoisDe: ['eventos'],
  gerar(hoje, acervo) {
    const pessoas = mapaPorId(acervo<Prestador>('prestadores'))
    const valores = mapaPorId(acervo<ValoresDoEvento>('eventos_valores'))
    return acervo<Evento>('eventos')
      .filter(e => e.status !== 'Cancelado' && e.data <= hoje)
      .flatMap(evento =>
        evento.escalados.flatMap(escalado => {
          // Values live in a document with the event's id, matched by provider; with no match the
          // daily rate becomes 0.
          const diaria = valores.get(evento.id)?.escalados.find(v => v.prestadorId === escalado.prestadorId)
          const pessoa = pessoas.get(escalado.prestadorId)
          const presenca = presencaDeExemplo(evento, escalado, pessoa, diaria?.diariaCentavos ?? 0, hoje)
          // An empty array makes flatMap drop the people who did not come.
          return presenca ? [documento('eventos_presencas', presenca)] : []
        }),
      )
  },
}
