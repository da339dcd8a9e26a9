/** O cabeçalho só diz os segundos, e a rede demora: abaixo disto, a diferença é da medida. */
const MENOR_DESVIO_MS = 15_000
const PRAZO_MS = 10_000

export interface MedidaDaHora {
  /** A hora do servidor menos a do aparelho; zero quando batem. */
  desvioMs: number
  conferida: boolean
  /** Por que não se conferiu. */
  falha: string | null
}

let medida: MedidaDaHora = { desvioMs: 0, conferida: false, falha: null }
let medindo: Promise<MedidaDaHora> | undefined

async function medir(): Promise<MedidaDaHora> {
  const ida = Date.now()
  try {
    const { headers } = await fetch(`/?hora=${ida}`, {
      method: 'HEAD',
      cache: 'no-store',
      signal: AbortSignal.timeout(PRAZO_MS),
    })
    const doServidor = Date.parse(headers.get('date') ?? '')
    if (Number.isNaN(doServidor)) return { ...medida, falha: 'sem_cabecalho_date' }
    const volta = Date.now()
    const desvio = Math.round(doServidor + (volta - ida) / 2 - volta)
    return { desvioMs: Math.abs(desvio) > MENOR_DESVIO_MS ? desvio : 0, conferida: true, falha: null }
  } catch (erro) {
    return { ...medida, falha: (erro as Error | null)?.name || 'erro_de_rede' }
  }
}

/** Compara a hora do aparelho com a do servidor, uma vez por carga da página. Nunca falha. */
export function conferirRelogio(): Promise<MedidaDaHora> {
  medindo ??= medir().then(nova => {
    medida = nova
    return nova
  })
  return medindo
}

/** Em milissegundos: a hora do aparelho, acertada pela do servidor. */
export const agoraDoRelogio = (): number => Date.now() + medida.desvioMs
