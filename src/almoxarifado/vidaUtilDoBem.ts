/**
 * Maps an asset's category text to a useful life in years and a note saying where the figure comes
 * from. The lookup runs down the class list and stops at the first pattern found anywhere in the
 * text, ignoring case, so the order of the entries decides ties. When no pattern matches, PADRAO
 * answers.
 */
const classe = (pedacos: RegExp, anos: number, nome: string) => ({ pedacos, anos, nota: `IN 1.700/2017 — ${nome}` })

/** Vale a primeira que tem um pedaço do nome. */
const classesDeDepreciacao = [
  classe(
    /computador|notebook|desktop|servidor|monitor|impressora|tablet|storage|nas/i,
    5,
    'computadores e periféricos',
  ),
  classe(/celular|smartphone|r[áa]dio|antena|nobreak|switch|roteador|telefone/i, 5, 'equipamentos de comunicação'),
  classe(/c[âa]mera|dvr|nvr|alarme|cerca|catraca|controle de acesso|detector/i, 10, 'máquinas e equipamentos'),
  classe(/ve[íi]culo|carro|moto|van|utilit[áa]rio|caminh/i, 5, 'veículos'),
  classe(/m[óo]vel|mesa|cadeira|arm[áa]rio|arquivo|gaveteiro|longarina|sof[áa]/i, 10, 'móveis e utensílios'),
  classe(/enceradeira|lavadora|aspirador|roçadeira|soprador|bomba|gerador/i, 10, 'máquinas e equipamentos'),
  classe(
    /ar-condicionado|geladeira|freezer|bebedouro|micro-ondas|fog[ãa]o|cafeteira/i,
    10,
    'instalações e equipamentos',
  ),
]

const PADRAO = { anos: 10, nota: 'padrão da casa — 10 anos (o contador ajusta se for outro)' }

export function vidaUtilDoBem(categoria: string | null | undefined): { anos: number; nota: string } {
  // "Notebook" stops at the first class and gives 5 years. A null or undefined category is tested
  // as empty text, matches no class and gets PADRAO's 10 years.
  const { anos, nota } = classesDeDepreciacao.find(({ pedacos }) => pedacos.test(categoria ?? '')) ?? PADRAO
  // Builds a fresh object so that the pattern stays out of the result.
  return { anos, nota }
}
