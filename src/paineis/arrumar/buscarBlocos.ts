import { normalizarTexto } from '@/data/texto/basico'
import { type AreaDoCartao, type CartaoDoPainel, GrupoDeCartoes } from '../quadro/cartao'

/** Os que têm o texto no título ou na pergunta que respondem, por grupo do catálogo. */
export function buscarBlocos<B extends Pick<CartaoDoPainel, 'titulo' | 'oQueResponde' | 'area'>>(
  blocos: readonly B[],
  busca: string,
): { area: AreaDoCartao; nome: string; blocos: B[] }[] {
  const procurado = normalizarTexto(busca.trim())
  const grupos = new Map<AreaDoCartao, B[]>()
  for (const bloco of blocos)
    if (normalizarTexto(`${bloco.titulo}\n${bloco.oQueResponde}`).includes(procurado))
      grupos.set(bloco.area, [...(grupos.get(bloco.area) ?? []), bloco])
  return [...grupos].map(([area, dele]) => ({ area, nome: GrupoDeCartoes[area], blocos: dele }))
}
