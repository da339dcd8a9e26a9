/*
 * Filters stock movements and lists the distinct recipients found in them. Both functions build
 * the key with chaveDoDestino, so an id taken from the list is just what the destino filter
 * compares. When a key repeats, the Map keeps the last name read, in the position of the first.
 */
import { textoCasa } from '@/data/ui/listas/busca'
import { chaveDoDestino } from '../saldos/textosDoDocumento'
import type { MovimentoDoAlmoxarifado } from '../tiposDoMaterial'

export const SEM_FILTRO = { busca: '', tipo: '', localId: '', destino: '', documento: '' }

/**
 * The text test comes last, so textoCasa runs just for movements that passed the exact filters.
 */
export const filtrarMovimentos = (
  movimentos: readonly MovimentoDoAlmoxarifado[],
  { busca, tipo, localId, destino }: Omit<typeof SEM_FILTRO, 'documento'>,
): MovimentoDoAlmoxarifado[] =>
  movimentos.filter(
    movimento =>
      (!tipo || movimento.tipo === tipo) &&
      (!localId || movimento.localId === localId) &&
      (!destino || chaveDoDestino(movimento.destino) === destino) &&
      textoCasa(busca, movimento.itemNome, movimento.numero, movimento.destinoNome, movimento.porNome),
  )

/** Os destinos que aparecem na lista, para filtrar por um deles. */
export const destinosDosMovimentos = (movimentos: readonly MovimentoDoAlmoxarifado[]): { id: string; nome: string }[] =>
  Array.from(
    new Map(
      movimentos.flatMap(({ destino, destinoNome }) =>
        destino && destinoNome ? [[chaveDoDestino(destino), destinoNome] as const] : [],
      ),
    ),
    ([id, nome]) => ({ id, nome }),
  )
