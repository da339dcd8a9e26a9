/*
 * Gives the office roles one common way to read the screens' data and to correct daily fees. Reads
 * come together in olhar, and the notices build on it; corrections go through depois, which lets
 * the server's triggers finish first. The only state is the key counter, so roles that need
 * distinct keys must share one mesa.
 */
import type { ClienteDeEvento } from '@/cadastro/clienteDeEvento'
import type { Prestador } from '@/cadastro/prestador'
import { noitesForaDaFatura } from '@/eventos/faturas/foraDaFatura'
import { numerosDoEvento } from '@/eventos/noite/contasDaNoite'
import { acaoDasDiarias } from '@/eventos/pagar/chamadas'
import type { Evento, PrecoDeEvento } from '@/eventos/tipos'
import type { FaturaDeEvento, PresencaDeEvento, RemessaDeEvento } from '@/eventos/tiposDaNoite'
import type { Vida } from '../../paraTestes'

/** O que todos no escritório leem e fazem do mesmo modo. */
export function abrirMesa({ casa }: Vida) {
  let vez = 0
  const chave = () => `escritorio-${++vez}`
  // The action is already under way when it gets here. If it fails, the error passes on without
  // waiting for the triggers.
  const depois = async <T>(feito: Promise<T>): Promise<T> => {
    const resposta = await feito
    await casa.servidor.gatilhos.esperar()
    return resposta
  }

  /** O que as telas dos eventos leem. */
  async function olhar() {
    const [noites, presencas, prestadores, remessas, faturas, precos, clientes] = await Promise.all([
      casa.ler<Evento>('eventos'),
      casa.ler<PresencaDeEvento>('eventos_presencas'),
      casa.ler<Prestador>('prestadores'),
      casa.ler<RemessaDeEvento>('eventos_remessas'),
      casa.ler<FaturaDeEvento>('eventos_faturas'),
      casa.ler<PrecoDeEvento>('eventos_precos'),
      casa.ler<ClienteDeEvento>('eventos_clientes'),
    ])
    // The first read supplies only the ids; each event is then loaded through lerEvento, in the
    // same order.
    const eventos = await Promise.all(noites.map(({ id }) => casa.lerEvento(id)))
    return { eventos, presencas, prestadores, remessas, faturas, precos, clientes }
  }

  const verEvento = async (eventoId: string) => {
    const evento = await casa.lerEvento(eventoId)
    const presencas = (await casa.ler<PresencaDeEvento>('eventos_presencas')).filter(p => p.eventoId === eventoId)
    return { evento, presencas, numeros: numerosDoEvento(evento, presencas) }
  }

  const corrigir = (presencaId: string, diariaCentavos: number, motivo: string) =>
    depois(acaoDasDiarias({ acao: 'corrigir', presencaId, diariaCentavos, motivo }))

  /** A diária de quem entrou no lugar de outro vem por preencher: o que se combinou está na equipe do evento. */
  const combinadaCom = async ({ eventoId, prestadorId }: PresencaDeEvento) =>
    (await casa.lerEvento(eventoId)).escalados.find(e => e.prestadorId === prestadorId)?.diariaCentavos ?? 0
  // The fee comes from the event's crew list, or 0 if the person is not on it.
  const preencherDiaria = async (presenca: PresencaDeEvento) =>
    corrigir(presenca.id, await combinadaCom(presenca), 'a diária da vaga')

  // The result is looked up by event id, and amounts are worked out from the attendance just read.
  async function avisosDaFatura() {
    const { eventos, presencas, faturas } = await olhar()
    return noitesForaDaFatura(eventos, noite => numerosDoEvento(noite, presencas), faturas)
  }

  return { chave, depois, olhar, verEvento, corrigir, combinadaCom, preencherDiaria, avisosDaFatura }
}
export type Mesa = ReturnType<typeof abrirMesa>
