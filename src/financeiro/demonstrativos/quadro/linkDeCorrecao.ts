const DESTINOS: [trecho: string, busca: string][] = [
  ['sem categoria', 'pend=sem-categoria'],
  ['sem centro de custo', 'sem=centro-custo'],
  ['sem empresa', 'pend=sem-empresa'],
  ['sem comprovante', 'pend=sem-anexo'],
  ['sem anexo', 'pend=sem-anexo'],
]

export function linkDeCorrecao(aviso: string): { para: string; rotulo: string } | null {
  const destino = DESTINOS.find(([trecho]) => aviso.toLowerCase().includes(trecho))
  return destino ? { para: `/app/despesas?${destino[1]}`, rotulo: 'Ver e corrigir' } : null
}
