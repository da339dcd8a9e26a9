/** O texto de um arquivo de fora: bancos, governo e o Excel brasileiro ainda gravam na codificação antiga do Windows. */
export function decodificarTexto(bytes: ArrayBuffer | Uint8Array): string {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch {
    // Sem `stream`, o Node lê como Latin-1, e aspas curvas, travessões e "€" viram sinais de controle.
    return new TextDecoder('windows-1252').decode(bytes, { stream: true })
  }
}
