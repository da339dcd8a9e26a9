import { ehEdicaoDoUsuario, haJanelaAlterada } from '../ui/janelas/edicoes'

type CampoDigitado = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement

const trabalhos = new Set<symbol>()
const campos = new Set<CampoDigitado>()

/** Para o que uma recarga perderia: uma batida, uma foto, uma assinatura, um envio. Devolve como soltar. */
export function segurarAPagina(): () => void {
  const trabalho = Symbol()
  trabalhos.add(trabalho)
  return () => void trabalhos.delete(trabalho)
}

const perguntarAntesDeFechar = (evento: BeforeUnloadEvent) => evento.preventDefault()
let soAqui = 0

/** Para o que o aparelho não quis guardar e só existe nesta página: o navegador pergunta antes de a fechar. */
export function segurarOFecho(): () => void {
  const soltar = segurarAPagina()
  if (!soAqui++) globalThis.addEventListener?.('beforeunload', perguntarAntesDeFechar)
  return () => {
    soltar()
    if (!--soAqui) globalThis.removeEventListener?.('beforeunload', perguntarAntesDeFechar)
  }
}

/** Sair de uma conversa não pergunta nada; uma recarga que ninguém pediu ainda levava a mensagem a meio. */
const ehTextoEscrito = ({ isTrusted, target }: Event) => isTrusted && target instanceof HTMLTextAreaElement

function anotarEdicao(evento: Event): void {
  if (!ehEdicaoDoUsuario(evento) && !ehTextoEscrito(evento)) return
  for (const campo of campos) if (!campo.isConnected) campos.delete(campo)
  campos.add(evento.target as CampoDigitado)
}

/** Pode ser chamada mais de uma vez: o ouvinte é um só. */
export function vigiarDigitacao(): void {
  document.addEventListener('input', anotarEdicao, true)
}

/** Os campos da tela com algo que a pessoa escreveu. */
export const camposDigitados = (): CampoDigitado[] => [...campos].filter(campo => campo.isConnected && campo.value)

export const haTrabalhoEmAndamento = (): boolean =>
  trabalhos.size > 0 || haJanelaAlterada() || camposDigitados().length > 0
