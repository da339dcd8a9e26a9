const CHAVE = 'tarvo.baseamento.voz'

/** As frases faladas estão ligadas enquanto ninguém as desligar neste aparelho. */
export function vozLigada(): boolean {
  try {
    return localStorage.getItem(CHAVE) !== '0'
  } catch {
    return true
  }
}

export function ligarVoz(ligada: boolean): void {
  try {
    localStorage.setItem(CHAVE, ligada ? '1' : '0')
  } catch {
    // Sem onde guardar, a escolha vale só enquanto a tela está aberta.
  }
}

function vozEmPortugues(): SpeechSynthesisVoice | undefined {
  const vozes = speechSynthesis.getVoices().map(voz => ({ voz, lingua: voz.lang.toLowerCase().replace('_', '-') }))
  return (vozes.find(({ lingua }) => lingua === 'pt-br') ?? vozes.find(({ lingua }) => lingua.startsWith('pt')))?.voz
}

/** Responde se falou. Uma frase nova cala a anterior. */
export function falar(texto: string): boolean {
  if (!texto || !vozLigada()) return false
  try {
    const frase = new SpeechSynthesisUtterance(texto)
    frase.lang = 'pt-BR'
    frase.rate = 1
    frase.voice = vozEmPortugues() ?? null
    speechSynthesis.cancel()
    speechSynthesis.speak(frase)
    return true
  } catch {
    return false
  }
}
