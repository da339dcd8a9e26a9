import { deixarVisitaAnterior } from './sairDoSuporte'
import type { MotivoDado } from './textos'
import { guardarMotivo } from './visita'

export interface AlvoDoSuporte extends MotivoDado {
  orgId: string
}

export async function entrarComoSuporte(
  trocarAmbiente: (orgId: string) => Promise<void>,
  { orgId, motivo, detalhe }: AlvoDoSuporte,
): Promise<void> {
  await deixarVisitaAnterior()
  guardarMotivo(orgId, { motivo, detalhe: detalhe?.trim() })
  await trocarAmbiente(orgId)
}
