import type { CamposLembrados } from '@nuvem/comum/anteriores'
import type { Mes } from '@/data/calendario/dias'
import { naData, tudoOQueValeu } from '@/data/passado/passado'
import type { Contrato } from '../tipos'

export const PARTES_DO_CONTRATO = ['clienteId', 'empresaId'] as const

/**
 * De quem é, por quem sai e de quanto é a fatura de cada mês, e se o contrato descansou nele: o serviço de antes não se cobra de quem,
 * nem pelo que, veio depois.
 */
export const LEMBRADOS_DO_CONTRATO = {
  porMes: { clienteId: null, empresaId: null, valorMensalCentavos: null, status: 'Ativo' },
} satisfies CamposLembrados

type ComPartes = Partial<Pick<Contrato, 'clienteId' | 'empresaId' | 'status'>>

/** O contrato com o cliente e a empresa que tinha no mês, e suspenso se nele o estava. Quando se encerrou, di-lo a vigência. */
export function contratoNoMes<C extends ComPartes>(contrato: C, competencia: Mes | undefined): C {
  if (!competencia) return contrato
  const noMes = naData(contrato, `${competencia.slice(0, 7)}-01`)
  const { status } = contrato
  return noMes.status === status || [noMes.status, status].includes('Suspenso') ? noMes : { ...noMes, status }
}

/** O de agora, e os de antes: os postos que mudaram com o contrato estão no cadastro do último. */
export const clientesQueTeve = (contrato: ComPartes): string[] =>
  tudoOQueValeu(contrato, 'clienteId').map(clienteId => clienteId ?? '')
