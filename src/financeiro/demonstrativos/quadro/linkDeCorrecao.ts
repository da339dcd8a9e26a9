/*
 * Chooses, from the text of a warning, the screen where its cause can be corrected, or null when
 * no known phrase appears. The link depends on the wording, so rewording a warning can remove its
 * link.
 */
import type { Periodo } from '@/data/calendario/dias'

const DESTINOS: [trecho: string, busca: string][] = [
  ['sem categoria', 'pend=sem-categoria'],
  ['sem centro de custo', 'sem=centro-custo'],
  ['sem empresa', 'pend=sem-empresa'],
  ['sem comprovante', 'pend=sem-anexo'],
  ['sem anexo', 'pend=sem-anexo'],
]

/** Sem o período, a lista só procura nos meses recentes e abertos. */
export function linkDeCorrecao(aviso: string, periodo?: Periodo): { para: string; rotulo: string } | null {
  if (aviso.includes('contados duas vezes')) return { para: '/app/conciliacao', rotulo: 'Abrir a conciliação' }
  // Must come before the search in `DESTINOS`: 'fatura(s) sem empresa' also contains 'sem empresa'
  // and would otherwise lead to the expenses.
  if (aviso.includes('fatura(s) sem empresa')) return { para: '/app/contratos', rotulo: 'Abrir os contratos' }
  const destino = DESTINOS.find(([trecho]) => aviso.toLowerCase().includes(trecho))
  const meses = periodo ? `&de=${periodo.de.slice(0, 7)}&ate=${periodo.ate.slice(0, 7)}` : ''
  return destino ? { para: `/app/despesas?${destino[1]}${meses}`, rotulo: 'Ver e corrigir' } : null
}
