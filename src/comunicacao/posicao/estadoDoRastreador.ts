import { rastreadorNativo } from '@nuvem/cliente/aparelho'

/** Leituras que esperam no telefone. Os instantes são em milissegundos; zero quer dizer que não é o caso. */
export interface EstadoDoRastreador {
  pendentes: number
  semInternetDesde: number
  semGpsDesde: number
  gpsDesligado: boolean
  ultimaLeitura: number
}

const positivo = (valor: unknown): number => (Number.isFinite(valor) && Number(valor) >= 0 ? Number(valor) : 0)

/** Nulo fora do aplicativo instalado, e quando ele não responde. */
export async function lerEstadoDoRastreador(): Promise<EstadoDoRastreador | null> {
  try {
    const estado = (await rastreadorNativo()?.estado()) as
      | Partial<Record<keyof EstadoDoRastreador, unknown>>
      | undefined
    if (!estado || !Number.isFinite(estado.pendentes)) return null
    return {
      pendentes: positivo(estado.pendentes),
      semInternetDesde: positivo(estado.semInternetDesde),
      semGpsDesde: positivo(estado.semGpsDesde),
      gpsDesligado: estado.gpsDesligado === true,
      ultimaLeitura: positivo(estado.ultimaLeitura),
    }
  } catch {
    return null
  }
}
