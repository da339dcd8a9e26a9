import { ehImagemEmDados } from '@/data/papel/html'
import type { AssinaturaDoCracha, CrachasConfig } from '../tipos'

/** A assinatura que autentica os crachás da empresa; nula, se não há uma que se desenhe. */
export function assinaturaDaEmpresa(
  config: CrachasConfig | null | undefined,
  empresaId: string,
): AssinaturaDoCracha | null {
  const guardadas = config?.assinaturas ?? {}
  const dela = Object.hasOwn(guardadas, empresaId) ? guardadas[empresaId] : null
  return dela && ehImagemEmDados(dela.rubricaDataUrl) ? dela : null
}

export const empresasComAssinatura = (config: CrachasConfig | null | undefined): Set<string> =>
  new Set(Object.keys(config?.assinaturas ?? {}).filter(id => assinaturaDaEmpresa(config, id)))
