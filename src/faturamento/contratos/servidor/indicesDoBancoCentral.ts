import type { Ajustes } from '@nuvem/servidor/ajustes'
import { z } from 'zod'
import type { Mes } from '@/data/calendario/dias'

export const SERIES_DO_BANCO_CENTRAL = { IPCA: 433, 'IGP-M': 189, INPC: 188 } as const

const ENDERECO_PADRAO = 'https://api.bcb.gov.br'
const PRAZO_MS = 20_000

// Um valor vazio lido como zero entraria no reajuste de todos os contratos.
const resposta = z
  .array(
    z.object({
      data: z.string().regex(/^\d\d\/(0[1-9]|1[0-2])\/\d{4}$/),
      valor: z.string().regex(/^-?\d{1,2}(\.\d+)?$/),
    }),
  )
  .min(1)

/** A variação de cada um dos últimos vinte meses, em porcentagem. */
export async function baixarSerie(
  { variaveis }: Pick<Ajustes, 'variaveis'>,
  codigo: number,
): Promise<Record<Mes, number>> {
  const endereco = `${variaveis.INDICES_ENDERECO || ENDERECO_PADRAO}/dados/serie/bcdata.sgs.${codigo}/dados/ultimos/20?formato=json`
  const recebida = await fetch(endereco, { signal: AbortSignal.timeout(PRAZO_MS) })
  const lida = resposta.safeParse(await recebida.json().catch(() => null))
  if (!recebida.ok || !lida.success)
    throw new Error(`O Banco Central não entregou a série ${codigo} (resposta ${recebida.status}).`)
  return Object.fromEntries(lida.data.map(({ data, valor }) => [`${data.slice(6)}-${data.slice(3, 5)}`, Number(valor)]))
}
