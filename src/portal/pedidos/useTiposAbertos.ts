import { usePortalMeu } from '../moldura/usePortalMeu'

/** Os pedidos que a pessoa pode abrir; nulo enquanto não se sabe. */
export function useTiposAbertos(): ReadonlySet<string> | null {
  const { dados } = usePortalMeu('pedidos')
  return dados && new Set(dados.abertos.map(({ tipo }) => tipo))
}
