/*
 * Measures how the cost of a year of absence figures grows with the size of the company. A
 * preparation step reads the demonstration data and returns a function that runs both the Bradford
 * and the absenteeism calculations. That function goes to the growth measurement and also serves a
 * memory comparison between two company sizes.
 */
import { DIA_DAS_MEDIDAS, empresaGrande, medirCrescimento } from '@ferramentas/medidas/empresaGrande'
import type { Medir } from '@ferramentas/medidas/medida'
import { memoriaEmUso } from '@ferramentas/medidas/memoria'
import type { DetalheDaOcorrencia, Ocorrencia } from '@/afastamentos/tipos'
import type { Funcionario } from '@/cadastro/tipos'
import type { Acervo } from '@/data/demonstracao/partes'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { feriadosPorPosto } from '../feriadosPorPosto'
import { fatorDeBradford, inicioDoBradford } from './bradford'
import { calcularAbsenteismo } from './calcularAbsenteismo'

/**
 * Reading and joining the collections happens here, once; the returned function can then be run
 * repeatedly over the same data.
 */
function prepararOAno(acervo: Acervo) {
  const hoje = DIA_DAS_MEDIDAS
  const postos = acervo<Posto>('postos')
  const lotacoes = acervo<Lotacao>('escalas')
  const pessoas = mapaPorId(acervo<Funcionario>('funcionarios'))
  const detalhes = mapaPorId(acervo<DetalheDaOcorrencia>('ocorrencias_detalhe'))
  // The occurrence is spread last, so its own fields win over those of the detail; an occurrence
  // without a detail simply adds nothing.
  const ausencias = acervo<Ocorrencia>('ocorrencias').map(fato => ({ ...detalhes.get(fato.id), ...fato }))
  return async (noFimDaConta?: () => void) => {
    const bradford = fatorDeBradford({ ausencias }, pessoas, hoje)
    const entrada = {
      de: inicioDoBradford(hoje),
      ate: hoje,
      hoje,
      ausencias,
      pessoas,
      lotacoes,
      postos: mapaPorId(postos),
      feriadoDoPosto: feriadosPorPosto(postos, null),
    }
    // The callback fires when the progress reaches the total, while the calculation is still
    // running and holds its counters.
    const resultado = await calcularAbsenteismo(entrada, {
      aoAvancar: ({ feitos, total }) => feitos === total && noFimDaConta?.(),
    })
    return { bradford, resultado }
  }
}

/** Depois da última pessoa, com tudo o que a conta juntou ainda preso. */
async function memoriaDoAno(pessoas: number): Promise<number> {
  const apurar = prepararOAno(await empresaGrande(pessoas))
  // A first full run comes before the baseline, so what is allocated only once does not count as
  // growth.
  await apurar()
  const antes = memoriaEmUso()
  let pico = antes
  await apurar(() => {
    pico = memoriaEmUso()
  })
  return pico - antes
}

/**
 * Ten times the people should take about ten times the memory; a limit of 12 tolerates a little
 * more than proportional growth.
 */
export const medir: Medir = async () => [
  await medirCrescimento('um ano de absenteísmo', prepararOAno),
  {
    nome: 'memória de um ano de absenteísmo: 5.000 pessoas ÷ 500',
    valor: (await memoriaDoAno(5_000)) / (await memoriaDoAno(500)),
    limite: 12,
  },
]
