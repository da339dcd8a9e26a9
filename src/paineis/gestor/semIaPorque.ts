/** Por que o relatório veio em lista: o que se diz a quem lê e, quando é outro, a quem cuida do servidor. */
const MOTIVOS = {
  'nao-configurado': ['não configurado', 'não configurado: faltam os ajustes IA_CHAVE e IA_MODELO'],
  prazo: ['a IA demorou demais para responder'],
  cortada: ['a resposta da IA veio cortada'],
  recusou: ['a IA não quis escrever este relatório'],
  cota: ['o limite de uso da IA acabou'],
  falhou: ['a IA não respondeu', 'a IA não respondeu: o registro do servidor diz por quê'],
  ilegivel: ['a resposta da IA não serviu'],
  'sem-pendencias': ['não havia nada a explicar'],
  'olhado-em-parte': ['nem tudo pôde ser olhado'],
} as const satisfies Record<string, readonly [string, string?]>

export type MotivoSemIa = keyof typeof MOTIVOS

export function descreverSemIa(codigo: unknown, daEquipeDaPlataforma = false): string {
  if (!Object.hasOwn(MOTIVOS, String(codigo))) return ''
  const [paraTodos, paraAEquipe]: readonly [string, string?] = MOTIVOS[codigo as MotivoSemIa]
  return (daEquipeDaPlataforma && paraAEquipe) || paraTodos
}
