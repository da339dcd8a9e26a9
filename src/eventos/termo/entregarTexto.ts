import { podeCompartilhar } from '@/data/pdf/entrega'

/** Pelo compartilhar do aparelho; onde não o há, pela área de transferência. */
export async function entregarTexto(texto: string, titulo: string): Promise<'compartilhado' | 'copiado'> {
  if (podeCompartilhar(navigator)) {
    await navigator.share({ text: texto, title: titulo }).catch(() => {})
    return 'compartilhado'
  }
  await navigator.clipboard.writeText(texto)
  return 'copiado'
}
