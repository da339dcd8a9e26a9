import { nomeNaTabela } from '../../comum/acesso'
import { lugarDaColecao } from '../../comum/caminhos'
import type { ConsultaCrua } from '../../comum/consulta'

const LIDOS_QUE_PESAM = 1_000
const LIDOS_POR_ACHADO = 20
const MAXIMO_DE_AVISOS = 500

const avisadas = new Set<string>()

/** Diz no registro, uma vez, a consulta que lê muito mais do que devolve. Só os campos: os valores são das pessoas. */
export function avisarSeLeuDemais({ colecao, filtros, ordem }: ConsultaCrua, lidos: number, achados: number): void {
  if (lidos < LIDOS_QUE_PESAM || lidos < LIDOS_POR_ACHADO * achados) return
  // Nenhum índice salta o meio de uma faixa.
  if (filtros.some(([, operador]) => operador === 'not-between')) return
  const campos = [...filtros.map(([campo, operador]) => `${campo} ${operador}`), ...ordem.map(o => o.join(' '))]
  const forma = `${nomeNaTabela(lugarDaColecao(colecao))} ${JSON.stringify(campos).slice(0, 300)}`
  if (avisadas.has(forma) || avisadas.size >= MAXIMO_DE_AVISOS) return
  avisadas.add(forma)
  console.warn(`[armazém] falta um índice: ${forma} leu ${lidos} documentos para devolver ${achados}`)
}
