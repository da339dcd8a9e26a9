import type { Sugestao } from '@/data/ui/listas/CampoComLista'
import type { DestinosDoAlmoxarifado } from '../movimentar/useDestinosDoAlmoxarifado'

interface ParaQuemSePede {
  pessoas: Sugestao[]
  postos: Sugestao[]
  /** Não se pede em nome de quem trabalha por diária. */
  freelancers: number
}

/** As pessoas do quadro, também as de férias e afastadas, e os postos em uso. */
export function destinosDaRequisicao({
  pessoas,
  postos,
}: Pick<DestinosDoAlmoxarifado, 'pessoas' | 'postos'>): ParaQuemSePede {
  const doQuadro = pessoas.filter(({ desligado }) => !desligado)
  const fixas = doQuadro.filter(({ freelancer }) => !freelancer)
  return {
    pessoas: fixas.map(({ id, nome, matricula, cargo, postoNome }) => ({
      id,
      nome: nome || 'Sem nome',
      detalhe: [matricula && `Mat. ${matricula}`, cargo, postoNome].filter(Boolean).join(' · '),
    })),
    postos: postos
      .filter(({ ativo }) => ativo)
      .map(({ id, nome, clienteNome }) => ({ id, nome: nome || 'Posto', detalhe: clienteNome ?? '' })),
    freelancers: doQuadro.length - fixas.length,
  }
}
