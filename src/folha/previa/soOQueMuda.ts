export type Campos = Readonly<Record<string, unknown>>

function temOsMesmosCampos(valor: unknown, comum: unknown): boolean {
  if (!valor || !comum || typeof valor !== 'object' || typeof comum !== 'object') return false
  if (Array.isArray(valor) || Array.isArray(comum)) return false
  let aMais = 0
  for (const [nome, campo] of Object.entries(valor)) {
    if (campo === undefined) continue
    if ((comum as Campos)[nome] === undefined) return false
    aMais++
  }
  for (const campo of Object.values(comum)) if (campo !== undefined) aMais--
  return !aMais
}

const mesmaLista = (valor: unknown, comum: unknown): boolean =>
  Array.isArray(valor) &&
  Array.isArray(comum) &&
  valor.length === comum.length &&
  (!valor.length || JSON.stringify(valor) === JSON.stringify(comum))

/**
 * Dos campos de um registro, os que não são iguais aos de outro com que tem muito em comum. Um valor diferente vai dentro de uma lista;
 * um objeto com os mesmos campos, só com os dele que mudam.
 */
export function soOQueMuda(dados: Campos, comum: Campos): Campos {
  const mudam: Record<string, unknown> = {}
  for (const [nome, valor] of Object.entries(dados)) {
    const deTodos = comum[nome]
    if (valor === deTodos || mesmaLista(valor, deTodos)) continue
    const dentro = temOsMesmosCampos(valor, deTodos) && soOQueMuda(valor as Campos, deTodos as Campos)
    if (!dentro) mudam[nome] = [valor]
    else if (Object.keys(dentro).length) mudam[nome] = dentro
  }
  return mudam
}

/** O registro inteiro outra vez. */
export function comOQueEComum(mudam: Campos, comum: Campos): Campos {
  const dados: Record<string, unknown> = { ...comum }
  for (const [nome, mudou] of Object.entries(mudam))
    dados[nome] = Array.isArray(mudou) ? mudou[0] : comOQueEComum(mudou as Campos, comum[nome] as Campos)
  return dados
}
