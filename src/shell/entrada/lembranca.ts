/** O que a entrada lembra neste aparelho. Sem onde guardar, a pessoa só digita de novo. */
const CHAVES = { empresa: 'tarvo:entrada:empresa', modo: 'tarvo:entrada:modo' }

export function lembrado(oQue: keyof typeof CHAVES): string {
  try {
    return localStorage.getItem(CHAVES[oQue]) ?? ''
  } catch {
    return ''
  }
}

export function lembrar(oQue: keyof typeof CHAVES, valor: string): void {
  try {
    localStorage.setItem(CHAVES[oQue], valor)
  } catch (erro) {
    console.warn('[entrada] não consegui lembrar', oQue, erro)
  }
}
