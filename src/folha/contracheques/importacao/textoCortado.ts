import type { PlanilhaLida } from './lerRecibos'

const ENTRE_ASPAS = /"[^"]*("|$)/g

/**
 * Num CSV cortado faltariam pessoas sem que nenhuma soma o dissesse. O sinal é a última linha, sem quebra no fim, ter
 * menos campos que todas as de cima; um rodapé também é curto, mas não diz de quem é nem começa como elas.
 */
export function terminaNoMeioDaLinha(texto: string, { colunas, totalDeLinhas }: PlanilhaLida): boolean {
  const deCima = texto.replace(ENTRE_ASPAS, '""').split(/\r\n?|\n/)
  const ultima = deCima.pop()
  const cheias = deCima.filter(linha => linha.trim()).slice(-totalDeLinhas)
  const separador = [';', '\t', ','].find(sinal => cheias[0]?.includes(sinal))
  if (!ultima?.trim() || !separador) return false
  const campos = ultima.split(separador)
  if (cheias.some(linha => linha.split(separador).length <= campos.length)) return false
  const dizDeQuemE = [colunas.cpf, colunas.matricula].some(lugar => /\d/.test(campos[lugar ?? -1] ?? ''))
  return dizDeQuemE || (!!campos[0] && cheias.at(-1)!.startsWith(campos[0]))
}
