/*
 * Builds one mission event from the acting user and a given time and queues it on the caller's
 * batch; nothing is awaited or committed here.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { MarcaDeEscrita } from '@nuvem/comum/valores'
import type { Lote } from '@nuvem/servidor/banco'
import type { Ator } from '@/sessao/permissoes/ator'
import type { Escolta, EventoDeEscolta, TipoDeEventoDeEscolta } from '../tipos'

/** O passo da missão que o servidor registra, no mesmo commit em que ela muda. */
export function registrarPasso(
  lote: Lote,
  { orgId, uid, nome }: Pick<Ator, 'orgId' | 'uid' | 'nome'>,
  escolta: Pick<Escolta, 'id'>,
  tipo: TipoDeEventoDeEscolta,
  em: string,
): void {
  // Position, point, reason, text and photos get null or empty values, since a step recorded here
  // has none of them.
  const evento: Omit<EventoDeEscolta, 'id'> = {
    escoltaId: escolta.id,
    tipo,
    uid,
    nome: nome.slice(0, 200),
    em,
    lat: null,
    lng: null,
    precisaoM: null,
    pontoId: '',
    motivo: '',
    texto: '',
    fotos: [],
    criadoEm: new MarcaDeEscrita({ $m: 'hora' }),
  }
  lote.criar(`orgs/${orgId}/escoltas_eventos/${novoId()}`, evento)
}
