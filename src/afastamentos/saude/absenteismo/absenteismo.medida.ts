import { DIA_DAS_MEDIDAS, medirCrescimento } from '@ferramentas/medidas/empresaGrande'
import type { Medir } from '@ferramentas/medidas/medida'
import type { DetalheDaOcorrencia, Ocorrencia } from '@/afastamentos/tipos'
import type { Funcionario } from '@/cadastro/tipos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { feriadosPorPosto } from '../feriadosPorPosto'
import { fatorDeBradford, inicioDoBradford } from './bradford'
import { calcularAbsenteismo } from './calcularAbsenteismo'

export const medir: Medir = () =>
  medirCrescimento('um ano de absenteísmo', acervo => {
    const [hoje, postos, lotacoes] = [DIA_DAS_MEDIDAS, acervo<Posto>('postos'), acervo<Lotacao>('escalas')]
    const pessoas = mapaPorId(acervo<Funcionario>('funcionarios'))
    const detalhes = mapaPorId(acervo<DetalheDaOcorrencia>('ocorrencias_detalhe'))
    const ausencias = acervo<Ocorrencia>('ocorrencias').map(fato => ({ ...detalhes.get(fato.id), ...fato }))
    return async () => [
      await calcularAbsenteismo({
        ...{ de: inicioDoBradford(hoje), ate: hoje, hoje, ausencias, pessoas, lotacoes },
        ...{ postos: mapaPorId(postos), feriadoDoPosto: feriadosPorPosto(postos, null) },
      }),
      fatorDeBradford(ausencias, pessoas, hoje),
    ]
  })
