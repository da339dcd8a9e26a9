import { noServidor } from '@nuvem/cliente/funcoes'
import { CANCELADA } from '@/cadastro/prazos/periodosDasFerias'
import { type Dia, somarDias } from '@/data/calendario/dias'
import type { Sorteio } from '@/data/demonstracao/sorteio'
import { updateItem } from '@/data/gravacao/itens'
import type { Ato } from '../salarios/escritorio'
import type { Descanso } from '../salarios/mundo'
import type { abrirTesouraria } from '../salarios/pagamentos'

/* As férias que se marcam e se pagam. Algumas não chegam a ser, e nem sempre se sabe antes de pagas, ou de começarem. */

export interface Canceladas extends Descanso {
  cancela: Dia
}

export const canceladasDe = (sorte: Sorteio, ferias: readonly Descanso[]): Canceladas[] =>
  ferias
    .filter(() => sorte.chance(0.2))
    .map(umas => ({ ...umas, cancela: somarDias(umas.inicio, sorte.um([-20, -8, -1, 6])) }))

const desfazerPagamento =
  noServidor<typeof import('@/afastamentos/ferias/servidor/desfazerPagamentoDasFerias.funcao')>(
    'desfazerPagamentoDasFerias',
  )

export function atosDasFerias(
  { marcarFerias, pagarFerias }: ReturnType<typeof abrirTesouraria>,
  id: string,
  umas: Descanso,
  cancela?: Dia,
): Ato[] {
  let feriasId = ''
  const pagamento = somarDias(umas.inicio, -3)
  const pagam = !cancela || pagamento < cancela
  async function cancelar() {
    if (pagam) await desfazerPagamento({ feriasId, motivo: 'Ficou a trabalhar' })
    await updateItem('ferias', feriasId, { status: CANCELADA })
  }
  return [
    {
      dia: somarDias(umas.inicio, -32),
      async fazer() {
        feriasId = await marcarFerias(id, umas)
      },
    },
    ...(pagam ? [{ dia: pagamento, fazer: () => pagarFerias(id, feriasId) }] : []),
    ...(cancela ? [{ dia: cancela, fazer: cancelar }] : []),
  ]
}
