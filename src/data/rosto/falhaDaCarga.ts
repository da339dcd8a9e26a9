/**
 * Turns a technical loading error into a sentence the user can act on, by testing its message
 * against these patterns from top to bottom. The first match wins, so the broad network pattern
 * must stay last: "backend wasm failed" would otherwise be reported as a download problem.
 */
const FRASES: readonly [causa: RegExp, frase: string][] = [
  [
    /token '<'|doctype|not valid json|unexpected token/i,
    'A rede devolveu uma página no lugar do arquivo da IA — normalmente é bloqueio de proxy/antivírus. Tente em outra rede ou peça liberação de /models no navegador.',
  ],
  [
    /backend|webgl|wasm|tf\.ready/i,
    'O navegador deste aparelho não conseguiu ligar o motor da IA (WebGL indisponível). Recarregue a página; se continuar, ative a aceleração de hardware do navegador.',
  ],
  [
    /fetch|network|load|failed/i,
    'Não consegui baixar a IA de reconhecimento. Confira a internet (ou um bloqueio de rede/antivírus) e tente de novo.',
  ],
]

export const DEMOROU_A_CARREGAR =
  'A IA de reconhecimento (7 MB) demorou demais para carregar. Verifique a internet e tente de novo.'

/** A falha com uma frase que diz à pessoa o que fazer; a que não se reconhece segue como veio. */
export function falhaDaCarga(erro: unknown): unknown {
  const mensagem = erro instanceof Error ? erro.message : String(erro)
  // Timeouts keep their own wording; without this test, "O download demorou" would match "load" in
  // the last pattern.
  const frase = /demorou/i.test(mensagem) ? undefined : FRASES.find(([causa]) => causa.test(mensagem))?.[1]
  // The original error stays reachable through cause.
  return frase ? new Error(frase, { cause: erro }) : erro
}
