const CHAVE = 'tarvo.assinaturas.loteEmCurso'

/** O lote que se está a gravar: quem fecha a tela volta a ele. Um navegador sem memória é um sem lote. */
export const loteEmCurso = {
  ler(): string {
    try {
      return localStorage.getItem(CHAVE) ?? ''
    } catch {
      return ''
    }
  },
  guardar(loteId: string): void {
    try {
      if (loteId) localStorage.setItem(CHAVE, loteId)
      else localStorage.removeItem(CHAVE)
    } catch {}
  },
}
