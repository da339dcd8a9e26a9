// Pares de fundo e letra com leitura boa: contraste acima de 6:1 em todos.
const CORES = [
  ['#dbeafe', '#1e40af'],
  ['#dcfce7', '#166534'],
  ['#fef3c7', '#92400e'],
  ['#fce7f3', '#9d174d'],
  ['#e0e7ff', '#3730a3'],
  ['#ccfbf1', '#115e59'],
  ['#ffedd5', '#9a3412'],
  ['#ede9fe', '#5b21b6'],
  ['#e2e8f0', '#334155'],
  ['#cffafe', '#155e75'],
] as const

/**
 * A blank name such as '   ' passes the first fallback, trims to an empty part with no first
 * letter, and ends as '?'.
 */
export function letrasDoAvatar(nome: string): string {
  const partes = (nome || '?').trim().split(/\s+/)
  // Spreading splits by code point, so a character stored as a surrogate pair is not cut in half.
  const primeira = [...(partes[0] ?? '')][0] ?? '?'
  const ultima = partes.length > 1 ? ([...(partes.at(-1) ?? '')][0] ?? '') : ''
  return (primeira + ultima).toUpperCase()
}

function coresDoAvatar(nome: string) {
  let h = 0
  // The same name gets the same colour on every render. 'Jo' gives 74, then 74 * 31 + 111 = 2405,
  // and 2405 % 10 picks index 5. The remainder keeps the index inside the table.
  for (let i = 0; i < nome.length; i++) h = (h * 31 + nome.charCodeAt(i)) % 9973
  return CORES[h % CORES.length]!
}

export function Avatar({ nome, tamanho = 32 }: { nome?: string | null; tamanho?: number }) {
  const [fundo, letra] = coresDoAvatar(nome || '?')
  return (
    <span
      aria-hidden
      className="inline-flex shrink-0 items-center justify-center rounded-full leading-none font-semibold select-none"
      style={{
        width: tamanho,
        height: tamanho,
        fontSize: Math.round(tamanho * 0.38),
        backgroundColor: fundo,
        color: letra,
      }}
    >
      {letrasDoAvatar(nome ?? '')}
    </span>
  )
}
